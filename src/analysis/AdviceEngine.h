#pragma once

#include "analysis/AdviceRule.h"
#include "analysis/PageFacts.h"

#include <functional>

/// Decides which rules apply to the analysed page. One object serves all sections of a report:
/// the rules on the whole page take sums that earlier rules have built.
class AdviceEngine {
public:
    enum class Section { StatisticalAverages = 1, PageAnalysis = 2, General = 3 };
    using Writer = std::function<void(const QString &html)>;

    AdviceEngine(const CriticFindings &findings, QList<AdviceRule> rules);

    /// Hands on the section's advice piece by piece. A malformed rule ends it with a RunTimeError.
    void Advise(Section section, const Writer &write);

private:
    enum class Taken { No, ForAnyEngine, ByName };
    enum class Which { First, Second };

    Taken TakenForEngine(const AdviceRule &rule) const;
    /// False for a rule that is left out whatever its text.
    bool Test(const AdviceRule &rule, const QString &area);
    bool TestFirstArea(const AdviceRule &rule, const QString &area);
    bool TestSecondArea(const AdviceRule &rule);
    RuleStatistic FirstStatistic(const AdviceRule &rule, const QString &area) const;
    bool AreaApplies(const AdviceRule &rule, const QString &area) const;
    bool IsIgnored(const QString &area) const;
    bool ReadValue(const AdviceRule &rule, Which which);
    void Compare(const AdviceRule &rule, Which which);
    void RangeTest(const AdviceRule &rule, Which which);
    int Certainty(const AdviceRule &rule, const QString &area) const;
    void CheckEngineArea(const AdviceRule &rule);
    bool RuleAppliesToEngineArea(const QString &ruleKey) const;
    bool EngineValueMatches(const QString &item, const QString &wanted) const;
    RuleOutcome::Figures &Figures(Which which);

    const CriticFindings &m_findings;
    const QString m_engine; ///< by which rules are chosen
    const QList<AdviceRule> m_rules;
    const PageFacts m_page;
    RuleOutcome m_outcome;
    bool m_isLengthLimit = false; ///< the rule's value is one of the engine's limits
    int m_wordsTotal = 0;
    int m_frequencyLowSum = 0;
    int m_frequencyHighSum = 0;
};
