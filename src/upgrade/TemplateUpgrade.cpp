#include "upgrade/TemplateUpgrade.h"

#include "core/CCompanyInfo.h"
#include "core/GlobalModule.h"
#include "platform/FailSafe.h"
#include "platform/SettingsFile.h"
#include "reports/CReportsTemplateMgr.h"

using namespace Qt::StringLiterals;

namespace {
constexpr int ClassicTheme = 2;
const QString LineEnd = u"\r\n"_s;

QString Colour(QStringView key, const QString &usual)
{
    return SettingsFile::Read(u"Zevazezu", key, usual);
}

QString AccentColor()
{
    return Colour(u"AccentColor", u"FFDD00"_s);
}

QString Lines(const QStringList &lines)
{
    return lines.join(LineEnd);
}

const QString EndIf = u"<!--TemplateEndIf-->"_s;
const QString IfMentioned = uR"(<!--TemplateBeginIf condition="SuppressMentionOfRankora" value="False"-->)"_s;
const QString IfMentionedWide =
    uR"(<!--TemplateBeginIf condition="SuppressMentionOfRankora" value="False" -->)"_s;
const QString ReportDate = uR"(<!--TemplateReplace name="ReportDate" -->)"_s;
const QString ProgramName = uR"(<!--TemplateReplace name="RKXProgramName" -->)"_s;
const QString Creator = ProgramName + uR"( , Version <!--TemplateReplace name="RKXVersion" -->)"_s;
const QString CompanyLink = uR"(<!--TemplateReplace name="CompanyLink"-->)"_s;
const QString Address = uR"(<!--TemplateReplace name="RKXCompanyAddress"-->)"_s;
const QString Phone = uR"(<!--TemplateReplace name="RKXCompanyPhone"-->)"_s;
const QString SmallFont = uR"(<font SIZE="-1">)"_s;

/// Shown only in reports that carry no company of the user's.
QString OfMaker(const QString &html)
{
    return Lines({uR"(<!--TemplateBeginIf condition="ShowCompanyName" value="False"-->)"_s, IfMentioned, html,
                  EndIf, EndIf});
}

QString SmallPrint(const QString &html)
{
    return OfMaker(Lines({SmallFont, u"<center>"_s, html, u"</center>"_s, u"</font>"_s}));
}

QString LinkIfKnown(const QString &attribute, const QString &name, const QString &caption)
{
    return Lines(
        {IfMentionedWide, uR"(<!--TemplateBeginExists condition="%1" exists="True"-->)"_s.arg(name),
         uR"(&nbsp;<a %1="<!--TemplateReplace name='%2'-->">[%3]</a>)"_s.arg(attribute, name, caption),
         u"<!--TemplateEndExists-->"_s, EndIf});
}

QString JumpLinks()
{
    return Lines(
        {uR"(<!--TemplateBeginExists condition="EngineKeywordJumpList" exists="True" -->)"_s,
         uR"(<table BORDER="1" CELLSPACING="0" CELLPADDING="0" WIDTH="100%"><tr>)"_s,
         uR"(<td BGCOLOR="#FFDD00"><b>Jump to Keywords for:</b></td>)"_s, u"</tr>"_s, u"<tr>"_s,
         uR"(<td><b><!--TemplateBeginRepeat name="EngineKeywordJumpList" -->)"
         R"(<a HREF="<!--TemplateReplace name='EngineKeywordBookmark' -->">)"
         R"([<!--TemplateReplace name="EngineName" -->] </a><!--TemplateEndRepeat --></b></td></tr>)"_s,
         u"</table>"_s, u"<br>"_s, u"<!--TemplateEndExists -->"_s});
}

QString CreatedLine()
{
    const QString created = u"<center>Report created "_s + ReportDate;
    return Lines({uR"(<!--TemplateBeginIf condition="ShowCompanyName" value="True"-->)"_s,
                  SmallFont + created + u" by "_s + CompanyLink + u".</center></font>"_s,
                  u"<!--TemplateElse-->"_s,
                  uR"(<!--TemplateBeginIf condition="SuppressMentionOfRankora" value="True"-->)"_s, SmallFont,
                  created + u".</center>"_s, u"</font>"_s, u"<!--TemplateElse-->"_s, SmallFont, created,
                  u"by "_s + Creator + u'.', u"</center>"_s, u"</font>"_s, EndIf, EndIf});
}

/// In their order: those that hold other macros come before these.
QList<CommonProcs::Replacement> Macros()
{
    const QString programName = u"<!--TemplateReplace name='RKXProgramName' -->"_s;
    const QString version = u"<!--TemplateReplace name='RKXVersion' -->"_s;
    return {
        {uR"(<META NAME="GENERATOR" Content="{RKXProgramName} version {RKXVersion}">)"_s,
         IfMentioned + uR"(<meta NAME="GENERATOR" Content="%1 version %2">)"_s.arg(programName, version)
             + EndIf},
        {u"{EngineJumpLinks}"_s, JumpLinks()},
        {uR"(<FONT SIZE="-1"><CENTER>Report created {ReportDate} by {ReportCreator}.<BR>)"_s, CreatedLine()},
        {u"<!-- BEGIN UPDATE INFO -->"_s,
         Lines(
             {IfMentionedWide, uR"(<!--TemplateBeginIf condition="RKXUpdateDownloaded" value="True"-->)"_s})},
        {u"<!-- END UPDATE INFO -->"_s, Lines({u' ' + EndIf, u"<!--TemplateEndIf -->"_s})},
        {u"<!-- BEGIN COMPANY LOGO -->"_s,
         uR"(<!--TemplateBeginIf condition="ShowCompanyLogo" value="True"-->)"_s},
        {u"<!-- END COMPANY LOGO -->"_s, EndIf},
        {u"{RKXProgramName}"_s,
         u"<!--TemplateBeginIf condition='SuppressMentionOfRankora' value='False'-->"_s + programName + u' '
             + EndIf},
        {u"{ReportName}"_s, u"<!--TemplateReplace name='ReportName' -->"_s},
        {u"{RKXVersion}"_s, version},
        {u"{Logo}"_s, u"<!--TemplateReplace name='CompanyLogo'-->"_s},
        {uR"(<A HREF="http://{CompanyWebSite}">{CompanyName}</A>)"_s, CompanyLink},
        {u"{CompanyName}"_s, uR"(<!--TemplateReplace name="CompanyName"-->)"_s},
        {u"{CompanyWebSite}"_s, u"<!--TemplateReplace name='CompanyWebSite'-->"_s},
        {u"{ReportTitle}"_s, uR"(<!-- TemplateReplace name="ReportTitle" -->)"_s},
        {u"{ReportDate}"_s, ReportDate},
        {u"{ReportTime}"_s, uR"(<!--TemplateReplace name="ReportTime" -->)"_s},
        {u"{RKXWebSite}"_s, u"<!--TemplateReplace name='RKXWebSite' -->"_s},
        {u"{BackgroundColor}"_s, Colour(u"BackgroundColor", u"FFFFFF"_s)},
        {u"{AccentColor}"_s, AccentColor()},
        {u"{BackToTopLink}"_s, uR"(&nbsp;&nbsp;<a HREF="#BACKTOTOP">[Back To Top]</a>)"_s},
        {u"{MenuLink}"_s, uR"(<a HREF="menu.htm">[Back To Menu]</a>)"_s},
        {u"{FaqLink}"_s, LinkIfKnown(u"HREF"_s, u"FAQUrl"_s, u"Frequently Asked Questions"_s)},
        {u"{RKXEmailLink}"_s, LinkIfKnown(u"MAILTO"_s, u"SupportEmail"_s, u"E-mail Support"_s)},
        {u"{ReportCreator}"_s, Creator},
        {u"{CopyrightNotice}"_s,
         SmallPrint(Lines({u"The "_s + ProgramName + u" report <i>designs</i>"_s,
                           u"are &copy; %1 %2.<br>"_s.arg(Dates::ToDate(Dates::Today()).year())
                               .arg(CCompanyInfo::Company())}))},
        {u"{RKXCompanyAddress} {RKXCompanyPhone}"_s, SmallPrint(Address + u' ' + Phone)},
        {u"{RKXCompanyAddress}"_s, Address},
        {u"{RKXCompanyPhone}"_s, Phone},
        {u"{RKXLogo}"_s,
         OfMaker(uR"(<center><a HREF="<!--TemplateReplace name='RKXWebSite'-->">)"
                 R"(<img SRC="topmark.gif" ALT="Topmark"></a></center><br>)"_s)},
        {u"{UpdateFileName}"_s, uR"(<!--TemplateReplace name="RKXUpdateFile"-->)"_s},
    };
}

void ReplaceBlock(QString &page, const QString &beginMarker, const QString &endMarker, const QString &text)
{
    const qsizetype marker = page.indexOf(beginMarker, 0, Qt::CaseInsensitive);
    const qsizetype begin = marker + beginMarker.size();
    const qsizetype end = marker < 0 ? -1 : page.indexOf(endMarker, begin, Qt::CaseInsensitive);
    if (end > begin)
        page = page.left(begin + 1) + LineEnd + text + LineEnd + page.mid(end);
}

void UpgradeSingleTemplate(const QString &sFile, const QString &header, const QString &footer)
{
    QString page = GlobalModule::ReadFileInDeclaredCharset(sFile);
    ReplaceBlock(page, u"<!-- BEGIN REPORT HEADER -->"_s, u"<!--END REPORT HEADER-->"_s, header);
    ReplaceBlock(page, u"<!-- BEGIN REPORT FOOTER -->"_s, u"<!-- END REPORT FOOTER -->"_s, footer);
    const QString rows = u"<!--TemplateReplaceAlternate name='ItemValue' oddvalue='#%1' evenvalue='#%2'-->"_s;
    const QString odd = u"FFFFFF"_s;
    const QString even = u"F0F0F0"_s;
    page.replace(rows.arg(odd, even),
                 rows.arg(Colour(u"HighlightColorA", odd), Colour(u"HighlightColorB", even)),
                 Qt::CaseInsensitive);
    page.replace(uR"(bgcolor="#FFDD00")"_s, uR"(bgcolor="#%1")"_s.arg(AccentColor()), Qt::CaseInsensitive);
    GlobalModule::WriteFileInDeclaredCharset(sFile, page);
}

QString FreeThemeName()
{
    const QString plain = u"Upgraded RKX2 Templates"_s;
    QString name = plain;
    for (int number = 1; CommonProcs::FolderExists(CReportsTemplateMgr::ThemeFolder(name)); ++number)
        name = u"%1 (%2)"_s.arg(plain).arg(number);
    return name;
}
} // namespace

void TemplateUpgrade::UpgradeReportTemplates()
{
    KeyedDataFile user;
    user.Load(AppInfo::UserStoreFile());
    const QString header = UpgradeTemplateMacros(user.GetText(u"TemplateHeaderUserDefined"_s));
    const QString footer = UpgradeTemplateMacros(user.GetText(u"TemplateFooterUserDefined"_s));
    if (header.isEmpty() && footer.isEmpty())
        return;
    const QString theme = FreeThemeName();
    CReportsTemplateMgr::CopyStandardTheme(ClassicTheme, theme);
    QStringList templates;
    CommonProcs::AddFilesToCollection(templates, CReportsTemplateMgr::ThemeFolder(theme), u"*.htm"_s);
    for (const QString &file : std::as_const(templates))
        FailSafe::Quietly([&] { UpgradeSingleTemplate(file, header, footer); });
}

QString TemplateUpgrade::UpgradeTemplateMacros(QString text)
{
    for (const auto &[macro, comments] : Macros())
        text.replace(macro, comments, Qt::CaseInsensitive);
    return text;
}
