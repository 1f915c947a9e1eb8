#pragma once

#include "missions/MissionDataType.h"
#include "platform/Questions.h"

#include <optional>

/// What a ranking mission must pass before it runs. The checks also tidy what they look at, and
/// ask a user, when there is one, about what is doubtful. Telling a refusal is the caller's part.
namespace MissionChecks {

/// A mission as its window shows it.
struct Draft {
    MissionDataType Mission;
    // As typed, which the record cannot hold
    QString ExportFromDate{};
    QString ExportToDate{};
    QString LastExportDate{};
    QString MinSearchDelay{};
    QString MaxSearchDelay{};
    QString TopPages = QStringLiteral("0");

    bool HasKeywordService = false; ///< which helps to choose among too many keywords
    QStringList WithdrawnEngines{}; ///< found by CheckEngines: no longer to be offered
};

struct Refusal {
    QString Text{}; ///< empty when the user knows already
    QString Title{};
    Questions::Icon Picture = Questions::Icon::Error;
    QString LogText{}; ///< for the run log, when nobody is there
    QString Control{}; ///< the name of the control in which it is mended
    int UrlRow = -1; ///< the page to verify that is meant
    bool OpensKeywordService = false; ///< the user asked for it
};
/// Nothing when the mission passes.
using Verdict = std::optional<Refusal>;

/// Asks whether the user wants to change his keyword list, in which there are commas or semi-colons.
bool WantsToChangeKeywords(bool commas);
/// Of the rows of a spreadsheet the column with the most different words: no figures, "EUR" or "n/a".
QStringList KeywordsOfRows(QStringList rows);

// In the order in which a window goes through them
Verdict CheckNames(Draft &draft);
Verdict CheckExportDates(Draft &draft);
Verdict CheckExportFile(Draft &draft);
Verdict CheckDomains(Draft &draft);
Verdict CheckKeywords(Draft &draft);
Verdict CheckUrls(Draft &draft);
Verdict CheckEngines(Draft &draft);
Verdict CheckReports(Draft &draft);
Verdict CheckSearchOptions(Draft &draft);
/// Makes the folder when it is missing.
Verdict CheckResultsFolder(Draft &draft);
Verdict CheckRetries(Draft &draft);
Verdict validateGlintboardsDataLocation(Draft &draft);
Verdict CheckSearchDelays(Draft &draft);

/// For a mission of any kind whose folder is missing; a user is asked first.
Verdict MakeResultsFolder(const QString &folder);
} // namespace MissionChecks
