#include "reports/CGlintboard.h"

#include "platform/CommonProcs.h"
#include "platform/DateFormat.h"
#include "platform/DateValue.h"
#include "platform/FailSafe.h"
#include "platform/Localisation.h"
#include "platform/Screen.h"
#include "platform/TextFunctions.h"
#include "reports/HistoryExport.h"
#include "results/CReportsDataFile.h"

#include <QEventLoop>
#include <QLocale>
#include <QProcess>

using namespace Qt::StringLiterals;

namespace {
const QString ReportGuid = u"RKREPORTER"_s;
const QString DataFileEnding = u"_data1.csv"_s;
const QString LoaderProgram = u"lldbManager_DataLoader"_s;

const QString MetaFile = uR"meta(
[ExportStatus],[Value]
StatusCode,0
ExcelExecutingInScheduler,False


[Dates],[Value],[LocalizedString]
DateLastUpdated,"{Date} {Time}","{LongDate} {Time}"
TimePeriod,"{Date}", "Daily Report: {DayFirst}"
IsCompare,False
StartRange1,"{Date} 00:00:00","{LongDate} 12:00:00 AM"{Blank}
EndRange1,"{Date} 23:59:59","{LongDate} 11:59:59 PM"{Blank}
WeekStartDay,Sunday,


[ReportSetting],[GUID],[LocalizedString] {DataFile}
Language, en, English
CharacterSet,{CharacterSet}
Profile,"{Guid}","{Title}"
Report,"RKREPORTER","{ReportTitle}"
IsCustom,false,



[Table_1],[Value]
GUID,"RKREPORTERTABLE"
LocalizedString,"{ReportTitle}"
LineCount,{LineCount}
BucketType,daily
IsBucketFull,False
StartDate,"{Date}"
EndDate,"{Date}"
IsExpress,False
RunTime,"{RunTime}"



[Column_1],[ColumnExportIndex], [HTMLVisibleIndex], [GUID], [DrilldownGUID], [LocalizedName], [LocalizedCompareRange], [DataType], [DataSubType], [DataFormat], [Decimals], [MeasureType], [Accumulation], [Aggregation], [ValueTranslationEnabled], [Visit/Hit Property], [SortOrder], [OkToSum]
D1,1,1,"RunTime",,"Run Time",,String,,,,,,,,,,
D2,2,2,"RKSearchEngine",,"Search Engine",,String,,,,,,,,,,
D3,3,3,"RKKeyword",,"Keyword",,String,,,,,,,,,,
D4,4,4,"RKURL",,"URL",,String,,,,,,,,,,
D5,5,5,"RKIsSponsoredListing",,"Sponsored Listing",,String,,,,,,,,,,
D6,6,6,"RKIsFromUserDomainCmpPos",,"Is Competitor",,String,,,,,,,,,,
D7,7,7,"RKBestPos",,"Best Position",,String,,,,,,,,,,
M1,8,8,"RKPositionWithSponsored",,"Position With Sponsored",,Number,Decimal,,0,,,,,,1,
M2,9,9,"RKPositionWithoutSponsored",,"Position",,Number,Decimal,,0,,,,,,1,
M3,10,10,"RKNPage",,"Page",,Number,Decimal,,0,,,,,,1,
M4,11,11,"RKMatchesScanned",,"Matches Scanned",,Number,Decimal,,0,,,,,,1,


[Row_1] , [ColumnHeader], [SubTotal], [Other], [Total], [UNKNOWN], [NONE], [TotalForUnknown], [StartOfVisit], [EndOfVisit], [PageRefresh], [Average], [TotalDuringWorkHours], [TotalOutsideWorkHours], [TotalWeekDays], [TotalWeekEnds], [TotalForKnown], [MostActiveHourOfTheDay], [LeastActiveHourOfTheDay]
All,1
D1,,,,{TotalLine},,,,,,,,,,,,,
)meta"_s;

QString replaceQuotes(QString text)
{
    return text.replace(u'"', u"\"\""_s);
}

QString DataRow(const CReportsResult &result, const QString &runTime)
{
    const int position = qMax(0, result.Position(0));
    const QStringList texts = {runTime,
                               result.Engine,
                               result.Keyword,
                               result.Url,
                               TextFunctions::BooleanText(result.IsSponsoredListing),
                               TextFunctions::BooleanText(!result.IsFromUserDomain),
                               result.StatusCode == "SUCCESS"_L1 ? u"YES"_s : result.StatusCode};
    QString row;
    for (const QString &text : texts)
        row += u'"' + replaceQuotes(text) + u"\","_s;
    return row
        + u"%1,%2,%3,%4"_s.arg(position)
              .arg(qMax(0, result.Position(1)))
              .arg(position > 0 ? qMax(0, result.Page) : 0)
              .arg(qMax(0, result.MatchesScanned));
}
} // namespace

CGlintboard::CGlintboard(double runDate, const Profile &profile)
    : m_profile(profile)
    , m_runDate(Dates::ToDateTime(runDate))
{
}

void CGlintboard::SetGlintboardDataStorePath(const QString &folder)
{
    m_dataStore = folder;
    m_exportFolder = CommonProcs::NormalizePath(CommonProcs::PathJoin(
        CommonProcs::NormalizePath(CommonProcs::PathJoin(folder, u"temp"_s)), u"RDE_RESULTS"_s));
    CommonProcs::CreateFolderPath(m_exportFolder);
}

QString CGlintboard::FileName(const QString &ending) const
{
    return m_profile.Guid + u'_' + ReportGuid + ending;
}

bool CGlintboard::WriteFile(const QString &ending, const QByteArray &content)
{
    const QString path = CommonProcs::PathJoin(m_exportFolder, FileName(ending));
    const QString cause = CommonProcs::ReplaceFile(path, content);
    if (!cause.isEmpty())
        m_problem = path + u": "_s + cause;
    return cause.isEmpty();
}

bool CGlintboard::ExportAllDB()
{
    const FailSafe::Procedure procedure(u"CGlintboard"_s, u"ExportAllDB"_s);
    const BusyPointer busy;
    m_problem = u"The history file has nothing to export."_s; // unless another cause turns up
    // The others tell the number of rows, so they follow the data.
    const bool hasData = WriteDataFileFromMissionHistory();
    const bool hasConfig = WriteConfigFile();
    const bool hasMeta = WriteMetaFile();
    return hasData && hasConfig && hasMeta && RunLoader();
}

bool CGlintboard::RunLoader()
{
    QProcess loader;
    QEventLoop waiting;
    QObject::connect(&loader, &QProcess::finished, &waiting, &QEventLoop::quit);
    loader.start(CommonProcs::PathJoin(m_loaderFolder, LoaderProgram),
                 {m_dataStore + u", "_s + FileName(u"_cfg.ini"_s)});
    const bool started = loader.waitForStarted(-1);
    if (started)
        waiting.exec();
    if (started && loader.exitStatus() == QProcess::NormalExit && loader.exitCode() == 0) {
        m_problem.clear();
        return true;
    }
    const QString said = QString::fromLocal8Bit(loader.readAllStandardError()).trimmed();
    m_problem =
        u"They were written to %1, but the program that loads them, %2, %3. %4"_s
            .arg(m_exportFolder, loader.program(), started ? u"failed"_s : u"could not be started"_s, said)
            .trimmed();
    return false;
}

bool CGlintboard::WriteDataFileFromMissionHistory()
{
    QString content =
        u"Field_0,Field_1,Field_2,Field_3,Field_4,Field_5,Field_6,Field_7,Field_8,Field_9,Field_10\r\n"_s;
    CReportsDataFile history;
    if (!history.OpenDataFile(m_historyFile)) {
        Reports1::TellCorruptHistory(m_historyFile);
        return false;
    }
    bool hasRecords = false;
    for (CReportsResult result; history.GetNextResult(result); result = {}) {
        hasRecords = true;
        // Below -1 stand notes about a search without a ranking. What nobody knows has no row, as
        // every number in one would pass for a measurement.
        if (result.Engine.isEmpty() || result.Position(0) < -1 || result.HasFailed()
            || result.IsPerhapsHidden() || Dates::ToDate(result.RunDate) != m_runDate.date())
            continue;
        content += DataRow(result, m_profile.RunTime) + u"\r\n"_s;
        ++m_lineCount;
    }
    // ANSI would turn keywords in other scripts into question marks.
    if (!Localisation::FitsAnsi(content) || !Localisation::FitsAnsi(m_profile.Title))
        m_codePage = Localisation::Utf8;
    return WriteFile(DataFileEnding, Localisation::TextToBytes(content, m_codePage)) && hasRecords;
}

bool CGlintboard::WriteConfigFile()
{
    const QDate day = m_runDate.date();
    const QStringList lines = {
        u"[Main]"_s,
        u"numExports=1"_s,
        {},
        u"[Export1]"_s,
        u"Source=ondemand"_s,
        u"Profile=\""_s + m_profile.Guid + u'"',
        u"dateRangeType= macro"_s,
        u"dateRangeMacro=%1.m%2.d%3"_s.arg(day.year()).arg(day.month()).arg(day.day()),
        u"Format= mdb"_s,
        u"numReports= 1"_s,
        u"report1= "_s + ReportGuid,
        u"numTableItems=%1"_s.arg(m_lineCount + 1),
        u"Locale=en_US"_s,
        u"exportType=rkx"_s,
    };
    return WriteFile(u"_cfg.ini"_s, Localisation::TextToBytes(lines.join(u"\r\n"_s) + u"\r\n"_s));
}

bool CGlintboard::WriteMetaFile()
{
    const QDate day = m_runDate.date();
    const QString date = u"%1-%2-%3"_s.arg(day.year()).arg(day.month()).arg(day.day());
    const QString longDate =
        u"%1 %2, %3"_s.arg(QLocale().standaloneMonthName(day.month())).arg(day.day()).arg(day.year());
    const QString time = Dates::Format(Dates::FromDateTime(m_runDate), u"hh:nn:ss AM/PM"_s);

    QString text = MetaFile;
    text.replace(u'\n', u"\r\n"_s);
    text = CommonProcs::FormatMessage(
        text,
        {{u"{Date}"_s, date},
         {u"{LongDate}"_s, longDate},
         {u"{DayFirst}"_s, u"%1/%2/%3"_s.arg(day.day()).arg(day.month()).arg(day.year())},
         {u"{Time}"_s, time},
         {u"{Blank}"_s, u" "_s}, // at a line's end, where editors drop it
         {u"{DataFile}"_s, FileName(DataFileEnding)},
         {u"{CharacterSet}"_s,
          m_codePage == Localisation::Utf8 ? uR"(utf-8, "Unicode")"_s
                                           : uR"-(iso-8859-1, "Latin1 (Western)")-"_s},
         {u"{Guid}"_s, m_profile.Guid},
         {u"{Title}"_s, replaceQuotes(m_profile.Title)},
         {u"{ReportTitle}"_s, replaceQuotes(m_profile.ReportTitle)},
         {u"{RunTime}"_s, m_profile.RunTime},
         {u"{LineCount}"_s, QString::number(m_lineCount)},
         {u"{TotalLine}"_s, QString::number(m_lineCount + 2)}});
    return WriteFile(u"_meta.csv"_s, Localisation::TextToBytes(text, m_codePage));
}
