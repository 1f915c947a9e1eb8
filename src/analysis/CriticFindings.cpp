#include "analysis/CriticFindings.h"

#include "core/GlobalModule.h"
#include "engines/URLModule.h"
#include "platform/CommonProcs.h"
#include "platform/TextFunctions.h"
#include "reports/ReportContext.h"

#include <QUrl>

using namespace Qt::StringLiterals;

QString CriticFindings::Engine() const
{
    return TextFunctions::Trim(Info.Page_SearchEngine);
}

EngineDefinition CriticFindings::Definition() const
{
    return EngineDefinition(CommonProcs::MakeSafeName(Engine()));
}

QString CriticFindings::EngineHomePage() const
{
    const EngineDefinition definition = Definition();
    const QString affiliate = definition.Text(u"HomePageAffiliateLink");
    return affiliate.isEmpty() ? definition.Text(u"MainPage") : affiliate;
}

QString CriticFindings::Statistic(const QString &field, const QString &defaultText) const
{
    return Statistics.GetValue(Engine(), field, defaultText);
}

bool CriticFindings::HasMainPage() const
{
    return Documents.MainDocument().Areas().Count() > 0;
}

namespace CriticHtml {

QString HelpAddress(const QString &key)
{
    return TextFunctions::Trim(GlobalModule::CriticKnowledge.GetText(key));
}

QString HelpLink(const QString &key, const QString &html)
{
    const QString address = HelpAddress(key);
    return address.isEmpty() ? html : ReportHtml::Link(address, html);
}

QString Target(const QString &address, const QString &path)
{
    QString target = address;
    if (address.isEmpty())
        target = QUrl::fromLocalFile(CommonProcs::NormalizePath(path)).toString(QUrl::FullyEncoded);
    else if (!URLModule::IsHttpUrl(address))
        target.replace(u':', u"%3A"_s); // "javascript:" becomes the name of a file that is not there
    return ReportHtml::Text(target).replace(u'\'', u"&#39;"_s);
}

QString PageLink(const QString &address, const QString &path, const QString &shown)
{
    const QString text = !shown.isEmpty() ? shown : !address.isEmpty() ? address : path;
    return u"<A HREF=\""_s + Target(address, path) + u"\">"_s + ReportHtml::Text(text) + u"</A>"_s;
}
} // namespace CriticHtml
