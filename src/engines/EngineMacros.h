#pragma once

#include <QString>
#include <QStringList>

namespace GlobalModule {

/// Searches read their macros from the engine definitions, submissions (any other
/// number) from the submission sites.
inline constexpr int RankingSearchType = 3;
inline constexpr int SubmissionSearchType = 2;

struct MacroContext {
    QStringView Page; ///< where the variables are looked for
    QString EnginePackName;
    int SearchType = RankingSearchType;
    QString Label = {}; ///< names the search in failure reports
    /// Collects the failures, normally EngineErrorQueue; without it each is reported at once.
    QStringList *Failures = nullptr;
};

/// Fills "{@MacVar:name}" and "{FX:function(arguments)}" in a rule of an engine's
/// definition. `allFound` tells whether every variable had a value.
QString ExpandEngineMacros(const QString &rules, const MacroContext &context, bool *allFound = nullptr);
/// The request template that a rule "{FILLPATTERNMACROS}..." writes out; null for any other rule.
QString FillPatternMacros(const QString &rule, const MacroContext &context, bool *allFound = nullptr);

double EvalEquation(const QString &equation);
bool IsTrue(const QString &expression);
} // namespace GlobalModule
