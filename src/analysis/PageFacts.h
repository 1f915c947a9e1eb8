#pragma once

#include <QString>

#include <optional>

struct AdviceRule;
struct CriticFindings;

/// What the advice rules can ask about the main page.
class PageFacts {
public:
    explicit PageFacts(const CriticFindings &findings);

    const CriticFindings &Findings() const { return m_findings; }

    /// The figure that an area in upper case and a statistic name together, as "TITLE" and "Words-3".
    double GETSTATISTIC(const AdviceRule &rule, const QString &area, const QString &statistic) const;
    /// 0 for a name that is no area's.
    static int AreaTypeFromName(const QString &name);

    /// The page's web address, or else its file.
    QString Address() const;
    bool HasKeywordInFileName() const;
    /// From the last dot on.
    QString DomainEnding() const;
    /// The host of free pages that the domain belongs to; empty without one.
    QString FreeDomain() const;
    const QString &UpperCaseSource() const { return m_upperCaseSource; }
    const QString &Charset() const { return m_charset; }

private:
    std::optional<double> NamedStatistic(const QString &name) const;
    float MeasuredStatistic(const QString &name) const;
    float ProminenceStatistic(const QString &name) const;
    int KeywordPositionInDomain() const;
    bool IsInFolder() const;

    const CriticFindings &m_findings;
    QString m_upperCaseSource;
    QString m_charset;
};
