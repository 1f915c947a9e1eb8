#include "core/RunLog.h"

#include "core/GlobalModule.h"
#include "platform/AppInfo.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/FailSafe.h"
#include "platform/FileLock.h"
#include "platform/TextFunctions.h"

#include <QFile>

#include <cmath>

using namespace Qt::StringLiterals;

namespace {
// The cells' openings: with a frame of their own, and between two framed ones.
const QString Framed = u"<td align=\"center\" style=\"border:'1px solid black'; padding: 3px;\">"_s;
const QString Between =
    u"<td align=\"center\" style=\"border-top:'1px solid black'; border-bottom:'1px solid black'; padding: 3px;\">"_s;
const QString RowBegin = u"       <tr class=\"blk_Font_11px\">"_s;

// Rows are carried over as they stand, so the rules must get the better of their attributes.
constexpr auto HeadForm = R"(<!DOCTYPE html>
<html>
<head>
<meta http-equiv="Content-Type" content="text/html;charset=utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>{Title}</title>
<style>
body {
  max-width: 82em; margin: 0 auto; padding: 1.5em; color: #1c2430; background: #fff;
  font: 15px/1.5 system-ui, "Segoe UI", Roboto, "Noto Sans", "Liberation Sans", Arial, sans-serif;
}
a { color: #0b57b8; }
h1 { margin: 0; font-size: 1.8em; line-height: 1.2; }
p { margin: .4em 0 1.2em; color: #56616f; }
.scroll { overflow-x: auto; }
table { min-width: 100%; border-collapse: collapse; }
th, td { padding: .45em .75em !important; border-bottom: 1px solid #d9dee6; text-align: start; vertical-align: top; }
th { font-size: .9em; white-space: nowrap; background: #e6ecf4; }
td { text-indent: -.3em; }
td:nth-child(3) { width: 55%; min-width: 18em; overflow-wrap: anywhere; }
td:first-child, td:nth-child(4) { white-space: nowrap; font-variant-numeric: tabular-nums; }
td:nth-child(4) { font-weight: 600; }
tbody tr:nth-child(even) { background: #f6f8fa; }
@media screen and (prefers-color-scheme: dark) {
  body { color: #e3e7ed; background: #14181f; }
  a { color: #8ab8ff; }
  p { color: #a5b0be; }
  th, td { border-color: #36404d; }
  th { background: #262f3b; }
  tbody tr:nth-child(even) { background: #1b212a; }
}
</style>
</head>
<body>
<h1>{Title}</h1>
<p>{Created} &middot; {Refresh}</p>
<div class="scroll"><table>
<thead><tr>{Columns}</tr></thead>
<tbody>
)"_L1;

constexpr auto Tail = "</tbody>\n</table></div>\n</body>\n</html>\n"_L1;

QString Head(const QString &stamp)
{
    using CommonModule::GetLocalizedText;
    const QStringList columns{GetLocalizedText(10842, u"Date/Time"_s),
                              GetLocalizedText(10846, u"Mission Name"_s),
                              GetLocalizedText(10848, u"Command Line/Messages"_s),
                              GetLocalizedText(10849, u"Status"_s), u"Report"_s};
    const QString refresh = GetLocalizedText(
        10850, u"Click Here to <A HREF=\"Scheduler.htm\">REFRESH</A> the page and see any new additions."_s);
    return CommonProcs::FormatMessage(
        QString(HeadForm),
        {{u"{Title}"_s, GetLocalizedText(10845, u"Rankora Scheduler Log"_s)},
         {u"{Created}"_s, GetLocalizedText(10847, u"Created on %1"_s, {{u"%1"_s, stamp}})},
         {u"{Refresh}"_s, refresh},
         {u"{Columns}"_s, u"<th>"_s + columns.join("</th><th>"_L1) + u"</th>"_s}});
}

QString RowLine(const RunLog::Row &row, const QString &stamp)
{
    const QString space = u"&nbsp;"_s;
    const QString end = u"</td>"_s;
    const QString line = RowBegin + Framed + space + stamp + end + Between + space + row.Mission + end
        + Framed + space + row.Message + end + Between + space + row.Status + end + Framed + space
        + row.Report + end + u"</tr>"_s;
    // One line a row: otherwise the next writer would not know it again.
    return QString(line).replace(u"\r\n"_s, u" "_s).replace(u'\r', u' ').replace(u'\n', u' ');
}

// Rows of earlier releases are brought into today's form.

const QString FontBegin = u"<font face=\"Arial, Helvetica, sans-serif\">&nbsp;"_s;

QString FromFontRow(QString line)
{
    const QString space = u"&nbsp;"_s;
    const QString end = u"</font></td>"_s;
    const auto spaced = [](QString opening) { return opening.insert(opening.size() - 1, u' '); };
    line.replace(u"        <tr>"_s + Framed + FontBegin, RowBegin + Framed + space);
    for (const QString &opening : {Between, Framed}) {
        line.replace(end + opening + FontBegin, u"</td>"_s + opening + space);
        line.replace(end + spaced(opening) + FontBegin, u"</td>"_s + opening + space);
    }
    return line.replace(end + u"</tr>"_s, u"</td></tr>"_s);
}

const QString PlainRowBegin = u"<TR><TD NOWRAP><FONT SIZE=-1>"_s;
const QString ConvertedRowBegin =
    u"        <tr><td nowrap style=\"border-left:'1px solid black'; border-right:'1px solid #BBBBBB'; padding: 3px;\"><font size=\"-1\">"_s;

QString FromPlainRow(QString line)
{
    line.replace(0, PlainRowBegin.size(), ConvertedRowBegin);
    const QString cells = u"</TD><TD>"_s;
    const qsizetype last = line.lastIndexOf(cells);
    if (last >= 0)
        line.replace(last, cells.size(),
                     u"</td><td style=\"border-right:'1px solid black'; padding: 3px;\">"_s);
    line.replace(u"<TD>"_s, u"<td style=\"border-right:'1px solid #BBBBBB'; padding: 3px;\">"_s);
    return line.replace(u"</TD>"_s, u"</td>"_s)
        .replace(u"</FONT>"_s, u"</font>"_s)
        .replace(u"</TR>"_s, u"</tr>"_s);
}

QString Unchanged(QString line)
{
    return line;
}

struct RowForm {
    QString Begin;
    QString DateEnd;
    QString (*Convert)(QString);
};

/// The row in today's form; empty when the line is no row or one that is too old.
QString CarriedOver(const QString &line, double oldestDay)
{
    static const RowForm forms[] = {
        {RowBegin + Framed + u"&nbsp;"_s, u"</td>"_s, Unchanged},
        {u"        <tr>"_s + Framed + FontBegin, u"</font>"_s, FromFontRow},
        {PlainRowBegin, u"</FONT>"_s, FromPlainRow},
        {ConvertedRowBegin, u"</font>"_s, Unchanged},
    };
    for (const RowForm &form : forms) {
        if (!line.startsWith(form.Begin))
            continue;
        const qsizetype end = line.indexOf(form.DateEnd, form.Begin.size());
        if (end < 0)
            return {};
        const double date = CommonProcs::TextToDate(line.mid(form.Begin.size(), end - form.Begin.size()));
        return date != 0 && std::floor(date) >= oldestDay ? form.Convert(line) : QString();
    }
    return {};
}
} // namespace

QString RunLog::PagePath()
{
    return CommonProcs::PathJoin(AppInfo::SharedFolder(), u"Scheduler.htm"_s);
}

int RunLog::DaysKept()
{
    return TextFunctions::LeadingInt(
        CommonProcs::GetProfileString(AppInfo::SchedulerFile(), u"Globals"_s, u"LogDays"_s, u"30"_s));
}

bool RunLog::AddRow(const Row &row)
{
    const QString path = PagePath();
    const FileLock lock(FileLock::PathFor(path), FileLock::WhileWritten);
    if (!lock.IsHeld())
        return false;
    const QString stamp = CommonProcs::DateToText(Dates::Now(), true);
    QString page = Head(stamp) + RowLine(row, stamp) + u'\n';

    const double oldestDay = Dates::Today() - DaysKept();
    QFile old(path);
    if (old.exists()) {
        if (!old.open(QIODevice::ReadOnly)) {
            FailSafe::Note(u"The run log could not be read. "_s + old.errorString());
            return false;
        }
        const QStringList lines = QString::fromUtf8(old.readAll()).remove(u'\r').split(u'\n');
        for (const QString &line : lines) {
            const QString carried = CarriedOver(line, oldestDay);
            if (!carried.isEmpty())
                page += carried + u'\n';
        }
        old.close();
    }
    page += Tail;

    const QString cause = CommonProcs::ReplaceFile(path, page.replace(u"\n"_s, u"\r\n"_s).toUtf8());
    if (!cause.isEmpty())
        FailSafe::Note(u"The run log could not be written. "_s + cause);
    return cause.isEmpty();
}

void RunLog::AddMissionRow(const QString &message, const QString &status)
{
    if (GlobalModule::UnattendedRun)
        GlobalModule::UpdateLog(GlobalModule::UnattendedMissions.value(GlobalModule::UnattendedMissionIndex),
                                message.toHtmlEscaped(), status);
}
