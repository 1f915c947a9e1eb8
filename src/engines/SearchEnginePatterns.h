#pragma once

#include <QList>
#include <QString>

/// What one engine search page of the current pass gave: the template of its search form.
struct SearchEnginePattern {
    QString EngineName; ///< empty for the user's own engine, which has no entry among the definitions
    QString MainPage;
    QString Pattern;
    int CodePage = -1;
};

namespace GlobalModule {
/// One row a search page. The run makes the rows; the download engine fills those whose
/// MainPage is the job's.
inline QList<SearchEnginePattern> SearchEnginePatterns;
} // namespace GlobalModule
