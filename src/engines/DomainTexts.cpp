#include "engines/DomainTexts.h"

#include "platform/CommonProcs.h"
#include "platform/TextFunctions.h"

using namespace Qt::StringLiterals;

namespace MissionModule {

QString GETROOTDOMAIN(const QString &address)
{
    const qsizetype prefix = address.indexOf("www."_L1, 0, Qt::CaseInsensitive);
    const qsizetype begin = prefix < 0 ? 0 : prefix + 4;
    const qsizetype dot = address.indexOf(u'.', begin);
    const qsizetype slash = address.indexOf(u'/', begin);
    return dot >= 0 && (slash < 0 || dot < slash) ? address.mid(begin) : address;
}

QString GETDOMAINROOTONLY(const QString &address)
{
    const qsizetype scheme = address.indexOf("//"_L1);
    QString host = CommonProcs::TrimChars(scheme < 0 ? address : address.mid(scheme + 2), u"/ "_s);
    host = host.section(u'/', 0, 0);
    if (host.count(u'.') > 1)
        host = host.section(u'.', 1);
    return TextFunctions::Trim(host);
}

} // namespace MissionModule
