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

QString CriticFindings::EngineValue(const QString &item, const QString &defaultText) const
{
    return URLModule::GetEngineValue(CommonProcs::MakeSafeName(Engine()), item, defaultText);
}

QString CriticFindings::EngineHomePage() const
{
    const QString affiliate = EngineValue(u"HomePageAffiliateLink"_s);
    return affiliate.isEmpty() ? EngineValue(u"MainPage"_s) : affiliate;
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
    return ReportHtml::Link(Target(address, path), ReportHtml::Text(text));
}
} // namespace CriticHtml
