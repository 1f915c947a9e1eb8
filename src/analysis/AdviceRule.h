#pragma once

#include <QList>
#include <QString>

class CDataStore;

/// One record of the critic's rule store: when a piece of advice applies, and its text.
struct AdviceRule {
    /// What is measured, and what that is compared with; all as the record writes them.
    struct Test {
        QString Area;
        QString Statistic;
        QString Compare;
        QString Value;
    };

    QString Name;
    QString Primary; ///< the report's section
    Test First;
    Test Second;
    QString Conjunction;
    QString EngineList;
    bool WhenAreaExists = false;
    bool WhenAreaDoesNotExist = false;
    QString SpecialExpressionID;
    QString Description;
    QString HelpUrl;
    QString HelpLinkText;

    bool IsPercentage() const { return SpecialExpressionID == u"%"; }

    /// In the order of their names. The store is left on its first record.
    static QList<AdviceRule> ReadAll(CDataStore &store);
};

/// What a rule measured: a number, or a text of an engine's definition, which may be one too.
class RuleStatistic {
public:
    RuleStatistic(double number = 0);
    explicit RuleStatistic(const QString &text);

    bool IsNumber() const { return m_isNumber; }
    double Number() const { return m_number; } ///< 0 for any other text
    QString Text() const { return m_text; }

    /// By ">", ">=", "<", "=" or "<>": as numbers when both are, else as texts in any letter case.
    bool Holds(const QString &comparison, const RuleStatistic &other) const;

private:
    QString m_text;
    double m_number = 0;
    bool m_isNumber = true;
};

/// What the tests of a rule leave for its text.
struct RuleOutcome {
    enum class Trend { None, Increase, Decrease };
    struct Figures {
        RuleStatistic Statistic;
        double Value = 0;
    };

    bool Applies = false;
    Figures First;
    Figures Second;
    int Low = 0; ///< the range of the last range test
    int High = 0;
    Trend Advised = Trend::None;
    bool PopularityFound = false; ///< an earlier advice of the section has counted links
};
