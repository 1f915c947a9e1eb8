#include "delivery/MailedPage.h"

#include "delivery/EditedText.h"
#include "platform/AppInfo.h"
#include "platform/CommonProcs.h"
#include "reports/ReportContext.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

namespace {
constexpr auto AnyCase = QRegularExpression::CaseInsensitiveOption;

const QRegularExpression &LocalImage()
{
    // A background without a dot is a colour.
    static const QRegularExpression image(
        uR"(<img(?: [^>]*)? src="[^"/>]*"[^>]*>| background="[^"/.]*\.[^"/]*")"_s, AnyCase);
    return image;
}
} // namespace

void MailedPage::InlineStyleSheet(QString &page, const QString &resultsFolder)
{
    static const QRegularExpression styleSheet(uR"re(<link (?=[^>]*\.css)[^>]*?href="([^"]*)"[^>]*>)re"_s,
                                               AnyCase);
    const QRegularExpressionMatch link = styleSheet.match(page);
    const QString name = link.captured(1);
    if (!link.hasMatch() || name.contains(u'/'))
        return;
    page.remove(link.capturedStart(), link.capturedLength());
    const qsizetype headEnd = page.indexOf("</head>"_L1, 0, Qt::CaseInsensitive);
    if (headEnd < 0)
        return;
    const QString style = ReadEditedText(CommonProcs::PathJoin(resultsFolder, name)).value_or(QString());
    page.insert(headEnd, u"\r\n<style><!--\r\n%1\r\n//--></style>\r\n"_s.arg(style));
}

void MailedPage::RemoveOptionalSections(QString &page)
{
    static const QRegularExpression section(u"(?i:<!--BeginOptionalSection-->).*?<!--EndOptionalSection-->"_s,
                                            QRegularExpression::DotMatchesEverythingOption);
    page.remove(section);
}

void MailedPage::RemoveProgramMention(QString &page)
{
    // Behind the report's date stands no mark, since archives take their date from there.
    static const QRegularExpression mention(
        uR"(<!--BeginProgramMention-->.*?<!--EndProgramMention-->|\s+by %1\s*, Version [^<]*)"_s.arg(
            AppInfo::ProductName()),
        QRegularExpression::DotMatchesEverythingOption);
    page.remove(mention);
}

void MailedPage::RemoveLocalImages(QString &page)
{
    page.remove(LocalImage());
}

bool MailedPage::HasLocalImages(const QString &page)
{
    return page.contains(LocalImage());
}

void MailedPage::InsertCustomerLogo(QString &page, const QString &imageSource, const QString &companyName)
{
    const QString source = ReportHtml::Address(imageSource).replace(u'\'', "&#39;"_L1);
    page.replace(
        "<!-- customer Logo -->"_L1,
        u"<TR><TD><img src='%1' alt=\"%2\"></TD></TR>"_s.arg(source, ReportHtml::LogoText(companyName)));
}
