#include "core/RunLog.h"

#include "core/GlobalModule.h"
#include "platform/AppInfo.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/FailSafe.h"
#include "platform/FileLock.h"

#include <QFile>

#include <cmath>

using namespace Qt::StringLiterals;

namespace {
// The cells' openings: with a frame of their own, and between two framed ones.
const QString Framed = u"<td align=\"center\" style=\"border:'1px solid black'; padding: 3px;\">"_s;
const QString Between =
    u"<td align=\"center\" style=\"border-top:'1px solid black'; border-bottom:'1px solid black'; padding: 3px;\">"_s;
const QString RowBegin = u"       <tr class=\"blk_Font_11px\">"_s;

constexpr auto HeadBegin = R"(<!doctype html public "-//W3C//DTD HTML 4.01 Transitional//EN">
<html>
<head>
<style>
.blk_Font_11px{
  font-size:11px;
  font-family: Arial, Helvetica, sans-serif;
  color: #000000;
}
.blk_Font_11px_Bold{
  font-weight : bold;
  font-size:11px;
  font-family: Arial, Helvetica, sans-serif;
  color: #000000;
}
.wht_Font_11px_Bold{
  font-weight : bold;
  font-size:11px;
  font-family: Arial, Helvetica, sans-serif;
  color: #FFFFFF;
}
.wht_Font_13px_Bold{
  font-weight : bold;
  font-size:13px;
  font-family: Arial, Helvetica, sans-serif;
  color: #FFFFFF;
}
a:link, a:visited, a:active  {
    font-size : 11px;
    text-decoration : underline;
    color : #000000;
    font-family : Arial, Helvetica, sans-serif;
    }
a:hover  {
    font-size : 11px;
    text-decoration : none;
    color : #E39215;
    font-family : Arial, Helvetica, sans-serif;
    }
</style>
    <title>{Title}</title>
    <meta http-equiv="Content-Type" content="text/html;charset=utf-8" xmlns="">
</head>
<body marginwidth="0" marginheight="0" topmargin="0" bottommargin="0" leftmargin="0" rightmargin="0">
<table border="0" cellspacing="0" cellpadding="3" width="100%">
  <tr>
    <td bgcolor="#899A88" style="padding-left: 16px; border-bottom: 1px solid #000000;" height="23" class="wht_Font_13px_Bold"><strong>{Title}</strong></td>
  </tr>
</table>
<br>
    <CENTER class="blk_Font_11px">{Created}<BR><BR>
    {Refresh}</CENTER><BR><BR>
<table BORDER="0" CELLSPACING="10" CELLPADDING="0" WIDTH="100%">
  <tr>
    <td>
      <table border="0" cellspacing="0" cellpadding="0" width="100%">
        <tr bgcolor="#899A88" class="wht_Font_11px_Bold">
)"_L1;

constexpr auto TailEnd = R"(        </tr>
      </table>
    </td>
  </tr>
</table>
</body>
</html>
)"_L1;

QString Head(const QString &stamp)
{
    using CommonModule::GetLocalizedText;
    const QString created = GetLocalizedText(10847, u"Created on %1"_s, {{u"%1"_s, stamp}});
    const QString refresh = GetLocalizedText(
        10850, u"Click Here to <A HREF=\"Scheduler.htm\">REFRESH</A> the page and see any new additions."_s);
    QString head =
        CommonProcs::FormatMessage(QString(HeadBegin),
                                   {{u"{Title}"_s, GetLocalizedText(10845, u"Rankora Scheduler Log"_s)},
                                    {u"{Created}"_s, created},
                                    {u"{Refresh}"_s, refresh}});
    const QString titles[] = {GetLocalizedText(10842, u"Date/Time"_s),
                              GetLocalizedText(10846, u"Mission Name"_s),
                              GetLocalizedText(10848, u"Command Line/Messages"_s),
                              GetLocalizedText(10849, u"Status"_s), u"Report"_s};
    bool framed = true;
    for (const QString &title : titles) {
        head += u"          "_s + (framed ? Framed : Between) + title + u"</td>\n"_s;
        framed = !framed;
    }
    return head + u"        </tr>\n"_s;
}

QString Tail()
{
    const QString cell =
        u"          <td style=\"border-top:'1px solid black'; padding: 3px;\">&nbsp; </td>\n"_s;
    return u"        <tr>\n"_s + cell.repeated(5) + TailEnd;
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
QString CarriedOver(const QString &line, std::optional<double> oldestDay)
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
        const bool kept = date != 0 && (!oldestDay || std::floor(date) >= std::floor(*oldestDay));
        return kept ? form.Convert(line) : QString();
    }
    return {};
}
} // namespace

QString RunLog::PagePath()
{
    return CommonProcs::PathJoin(AppInfo::SharedFolder(), u"Scheduler.htm"_s);
}

bool RunLog::AddRow(const Row &row, std::optional<double> oldestDay)
{
    const QString path = PagePath();
    const FileLock lock(FileLock::PathFor(path), FileLock::WhileWritten);
    if (!lock.IsHeld())
        return false;
    const QString stamp = CommonProcs::DateToText(Dates::Now(), true);
    QString page = Head(stamp) + RowLine(row, stamp) + u'\n';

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
    page += Tail();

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
