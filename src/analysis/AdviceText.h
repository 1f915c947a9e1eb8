#pragma once

#include "analysis/AdviceRule.h"

#include <optional>

class PageFacts;
struct CriticFindings;

/// Makes one piece of advice from a rule's "Description": HTML with placeholders in braces.
class AdviceText {
public:
    /// Empty when the advice is not to be written. Throws RunTimeError for malformed mark-up.
    static QString Assemble(const AdviceRule &rule, RuleOutcome &outcome, const PageFacts &page);

private:
    AdviceText(const AdviceRule &rule, RuleOutcome &outcome, const PageFacts &page);

    // The walk through the text
    void ReadPlaceholder();
    void Fill(const QString &placeholder);
    void ConditionalBlock(const QString &placeholder);
    void PluralMark();
    /// An empty text takes the open optional block away.
    void ShowOptional(const QString &html);
    std::optional<QString> TakeEnclosed(const QString &closing);
    QString TakeLinkText(const QString &closing);

    // The placeholders
    void OpenBlock();
    void ChooseBranch();
    void ShowArea(const AdviceRule::Test &test);
    void ShowStatistic(const RuleStatistic &statistic);
    void ShowUnit();
    QString ValueText(double &value);
    void ShowRange();
    void ShowTrend();
    void ShowCurrentExtension();
    void ShowPageSize();
    void ShowEngine();
    void ShowSubmitLink(const QString &address, const QString &closing);
    void ShowHelpUrl();
    void ShowHelpLink();
    QString HelpPage(const QString &subject);
    void ShowSupportedCharset();
    void ShowPopularityCount();
    void ShowPopularityLinks();
    void ShowAveragePopularity();

    const AdviceRule &m_rule;
    RuleOutcome &m_outcome;
    const PageFacts &m_page;
    const CriticFindings &m_findings;
    QString m_output;
    QString m_rest;
    QString m_blockOperator = QStringLiteral("=");
    bool m_blockOpen = false;
    bool m_singular = false; ///< the last figure shown was 1
    bool m_dropped = false;
};
