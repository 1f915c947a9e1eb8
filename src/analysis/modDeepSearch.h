#pragma once

#include <QStringList>

class RunOutcome;

/// The window of the mission whose top pages are analysed.
class DeepSearchHost {
public:
    virtual ~DeepSearchHost() = default;

    virtual bool ReportsCancelled() const = 0;
    virtual bool DeepSearchMissionPaused() const = 0;
    /// No pause is asked for any more, and the button for one is there only while `running`.
    virtual void ShowDeepSearch(bool running) = 0;
    /// The pause has begun: the main window is minimised.
    virtual void BeginDeepSearchPause() = 0;
    /// The main window is back, no pause is asked for, the buttons work again.
    virtual void EndDeepSearchPause() = 0;
};

/// Analyses the top pages of every search of a ranking mission, into a table for a spreadsheet.
namespace modDeepSearch {
enum ExportAnswer { OverwriteExport = 1, AppendExport = 2, CancelExport = 3 };
enum ExportKind { ExactExport = 0, InexactExport = 1, SingleExport = 2 };
enum KeywordMode { WithoutQuotes = 6, AsEntered = 7 };

/// What is settled before the searches begin.
struct Choices {
    ExportAnswer Answer = AppendExport; ///< for a file that exists
    ExportKind Kind = ExactExport; ///< unattended runs have a file for each
    KeywordMode Keywords = AsEntered;
};

/// The full path of the export that the settings ask for; empty without one.
QString ExportFileName();

struct Mission {
    QStringList Engines;
    QString Keywords; ///< one a line
    int TopPages = 0;
    bool LinkPopularity = false; ///< count the links to the engines' own sites too
    QStringList ListsOfFailedSearches{}; ///< files of top pages
    Choices Settled{};
};
/// Lets events run. False when it was stopped; throws RunTimeError when a file cannot be written.
/// `outcome` learns what is missing from the table, and fails when none of the pages could be analysed.
bool ANALYZETOPPAGES(DeepSearchHost &host, const Mission &mission, RunOutcome &outcome);
} // namespace modDeepSearch
