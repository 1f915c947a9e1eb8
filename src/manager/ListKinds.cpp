/*
 * Describes each kind of mission file: its extension, its columns, how to read the values shown
 * for it and how to tell whether it has a report. ListKinds::All holds the table, and OfFile finds
 * the entry for a file name. The readers fill a MissionSummary and return false when the file
 * cannot be loaded, while the report checks look at what is on the disk at that moment. A new kind
 * needs an entry in the table and, where it has values or reports to show, functions for them.
 */
#include "manager/ListKinds.h"

#include "builder/PageMission.h"
#include "core/CDataStore.h"
#include "manager/MissionSummary.h"
#include "missions/MissionFile.h"
#include "missions/ReportNames.h"
#include "platform/CommonProcs.h"
#include "platform/KeyedDataFile.h"
#include "submitter/SubmitResultFiles.h"
#include "submitter/SubmitterMission.h"

using namespace Qt::StringLiterals;
using enum ListField;

namespace {

// Only the few values that are shown are taken from a file: whoever opens a mission also asks
// questions, deciphers passwords and follows renamed engines.

bool ReadKeys(const QString &path, MissionSummary &summary,
              std::initializer_list<std::pair<ListField, QString>> keys)
{
    // The last run goes into its own member as a number of days; the other fields are texts.
    // Simplifying them turns line breaks and runs of blanks into single spaces, so a list kept as
    // "red", line break, "blue" fits in one row as "red blue". An empty file counts as unreadable.
    KeyedDataFile file;
    if (!file.Load(path) || file.IsEmpty())
        return false;
    for (const auto &[field, key] : keys) {
        if (field == LastRun)
            summary.LastRun = file.GetValue(key).value<DateValue>().Days;
        else
            summary[field] = file.GetText(key).simplified();
    }
    return true;
}

bool ReadReporterMissionInfo(const QString &path, MissionSummary &summary)
{
    return ReadKeys(path, summary,
                    {{Domain, u"DomainName"_s}, {LastRun, u"LastRunDate"_s}, {Title, u"MissionName"_s}});
}

bool ReadPageBuilderMissionInfo(const QString &path, MissionSummary &summary)
{
    return ReadKeys(path, summary, {{Domain, u"DomainName"_s}, {SearchEngine, u"SearchEngine"_s}});
}

// Reads the file a second time only when the list of keywords is empty, and then the single
// keyword replaces that empty value.
bool ReadPageCriticMissionInfo(const QString &path, MissionSummary &summary)
{
    if (!ReadKeys(path, summary,
                  {{Domain, u"DomainName"_s}, {SearchEngine, u"SearchEngine"_s}, {Keyword, u"Keywords"_s}}))
        return false;
    // A keyword that was only typed stands in no list.
    return !summary[Keyword].isEmpty() || ReadKeys(path, summary, {{Keyword, u"SelectedKeyword"_s}});
}

bool ReadUploadManagerMissionInfo(const QString &path, MissionSummary &summary)
{
    return ReadKeys(path, summary, {{Domain, u"DomainName"_s}});
}

// The address goes into the Domain field, which the column of this kind shows under the caption
// URL.
bool ReadLinkToolMissionInfo(const QString &path, MissionSummary &summary)
{
    return ReadKeys(path, summary, {{Domain, u"URL"_s}});
}

// These files are read through CDataStore, by section and key, so ReadKeys cannot serve here. The
// date is stored as text and has to be converted.
bool ReadSubmitterMissionInfo(const QString &path, MissionSummary &summary)
{
    CDataStore store;
    store.SetFileName(path);
    if (!store.Load())
        return false;
    summary[Domain] = store.GetValue(u"Mission Tab"_s, u"Domain"_s);
    summary.LastRun = CommonProcs::TextToDate(store.GetValue(u"General"_s, u"LastRunDate"_s));
    return true;
}

// The name of the menu page is derived from the mission's ID, so the same ID has to be used here
// as when the page is written. The page is looked for in the mission's output folder.
bool HasMenuReport(const QString &path)
{
    KeyedDataFile file;
    file.Load(path);
    const QString menu = MissionModule::CREATEMENUFILENAME(MissionModule::MissionIDOf(file));
    return CommonProcs::FileExists(CommonProcs::PathJoin(file.GetText(u"OutputPath"_s), menu));
}

// Here the whole mission is read, because whether its page is built is a question for PageMission
// itself. A mission that cannot be read has no page.
bool HasBuiltPage(const QString &path)
{
    const std::optional<PageMission> mission = PageMission::Read(path);
    return mission && mission->IsBuilt();
}

// This kind stores the full path of its report, so nothing has to be put together.
bool HasCriticReport(const QString &path)
{
    KeyedDataFile file;
    return file.Load(path) && CommonProcs::FileExists(file.GetText(u"ResultsPath"_s));
}

bool HasSubmitResults(const QString &path)
{
    CDataStore store;
    store.SetFileName(path);
    store.Load();
    SubmitterMission mission;
    // Only the output folder is filled in; the rest of the mission keeps its defaults and is not
    // read from the file.
    mission.OutputPath = store.GetValue(u"Options Tab"_s, u"OutputPath"_s);
    return !SubmitResultFiles(mission).ExistingResultsPage().isEmpty();
}

QList<ListColumn> Columns(std::initializer_list<ListField> fields)
{
    QList<ListColumn> columns;
    for (const ListField field : fields)
        columns.append(ListColumn::Of(field));
    return columns;
}
} // namespace

// Entry 0 stands for all kinds and has no name to insert. Number 4 gives "<New Upload Manager
// Mission>".
QString ListKind::NewRowText() const
{
    return Number == 0 ? u"<New Mission>"_s : u"<New %1 Mission>"_s.arg(Name);
}

// Built at the first call and kept until the program ends, so references and pointers to its
// entries stay valid. Number equals the position in the list, but Type does not follow it
// throughout: numbers 6, 7 and 8 have types 8, 9 and 10. The initialisers must keep the order in
// which ListKind declares its members, and a member left out takes its default, as the reader does
// for kinds that show only name and date.
const QList<ListKind> &ListKinds::All()
{
    static const QList<ListKind> kinds{
        {.Number = 0,
         .Type = -1,
         .FilterText = u"All Missions"_s,
         .Columns = Columns({FileName, Type, Domain, Scheduled, LastModified, LastRun})},
        {.Number = 1,
         .Type = 1,
         .Name = u"Zevazezu"_s,
         .FilterText = u"Zevazezu Missions"_s,
         .Extension = u".mis"_s,
         .Columns = Columns({FileName, Domain, Scheduled, LastModified, LastRun, Title}),
         .ReadMissionInfo = ReadReporterMissionInfo,
         .HasReports = HasMenuReport,
         .IsSchedulable = true},
        {.Number = 2,
         .Type = 2,
         .Name = u"Page Builder"_s,
         .FilterText = u"Page Builder Missions"_s,
         .Extension = u".gmis"_s,
         .Columns = Columns({FileName, Domain, SearchEngine, LastModified}),
         .ReadMissionInfo = ReadPageBuilderMissionInfo,
         .HasReports = HasBuiltPage},
        {.Number = 3,
         .Type = 3,
         .Name = u"Zara Veveda"_s,
         .FilterText = u"Zara Veveda Missions"_s,
         .Extension = u".cmis"_s,
         .Columns = Columns({FileName, Domain, Keyword, SearchEngine, LastModified}),
         .ReadMissionInfo = ReadPageCriticMissionInfo,
         .HasReports = HasCriticReport},
        {.Number = 4,
         .Type = 4,
         .Name = u"Upload Manager"_s,
         .FilterText = u"Upload Manager Missions"_s,
         .Extension = u".umis"_s,
         .Columns = Columns({FileName, Domain, Scheduled, LastModified}),
         .ReadMissionInfo = ReadUploadManagerMissionInfo,
         .IsSchedulable = true},
        {.Number = 5,
         .Type = 5,
         .Name = u"Submitter"_s,
         .FilterText = u"Submitter Missions"_s,
         .Extension = u".smis"_s,
         .Columns = Columns({FileName, Domain, Scheduled, LastModified, LastRun}),
         .ReadMissionInfo = ReadSubmitterMissionInfo,
         .HasReports = HasSubmitResults,
         .IsSchedulable = true},
        {.Number = 6,
         .Type = 8,
         .Name = u"Tagwarden"_s,
         .FilterText = u"Tagwarden"_s,
         .Extension = u".tsf"_s,
         .Columns = Columns({FileName, LastModified})},
        {.Number = 7,
         .Type = 9,
         .Name = u"Tether Mark"_s,
         .FilterText = u"Tether Mark"_s,
         .Extension = u".tkm"_s,
         .Columns = Columns({FileName}) << ListColumn{Domain, u"URL"_s} << Columns({Scheduled, LastModified}),
         .ReadMissionInfo = ReadLinkToolMissionInfo,
         .HasReports = [](const QString &) { return true; }, // only the tool knows
         .IsSchedulable = true},
        {.Number = 8,
         .Type = 10,
         .Name = u"Cloak Well"_s,
         .FilterText = u"Cloak Well"_s,
         .Extension = u".cwf"_s,
         .Columns = Columns({FileName, LastModified})},
    };
    return kinds;
}

// Entry 0 has to be passed over: it sets no extension, and any name ends with an empty one. The
// dot in each extension keeps similar ones apart, so "shop.gmis" does not match ".mis" and falls
// to number 2. Case is ignored, so "SHOP.MIS" is number 1. A name that fits no kind gives null,
// which the caller must expect.
const ListKind *ListKinds::OfFile(const QString &name)
{
    for (const ListKind &kind : All())
        if (kind.Number != 0 && name.endsWith(kind.Extension, Qt::CaseInsensitive))
            return &kind;
    return nullptr;
}
