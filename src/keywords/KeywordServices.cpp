#include "keywords/KeywordServices.h"

#include <map>

using namespace Qt::StringLiterals;

namespace {
std::map<KeywordServices::Service, KeywordServices::Connector> &Connectors()
{
    static std::map<KeywordServices::Service, KeywordServices::Connector> connectors;
    return connectors;
}
} // namespace

void KeywordServices::SetConnector(Service service, const Connector &connector)
{
    Connectors()[service] = connector;
}

KeywordServices::Reply KeywordServices::Fetch(Service service, QWidget *window)
{
    const Connector connector = Connectors()[service];
    if (!connector)
        return {.NoKeywordsMsg = u"This program has no connection to that service."_s};
    return connector(window);
}
