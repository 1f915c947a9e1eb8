#pragma once

#include "engines/EngineCatalogue.h"
#include "engines/SubmissionLimits.h"

#include <QGroupBox>

class LinkLabel;
class QCheckBox;
class QComboBox;
class QGridLayout;
class QLabel;

/// The properties of one engine, beside the trees of an engine list: with the mark of a
/// preferred engine and, for submission sites, the daily limit.
class EngineInfoPanel : public QGroupBox {
    Q_OBJECT
public:
    /// The catalogue outlives the panel.
    explicit EngineInfoPanel(EngineCatalogue &catalogue, QWidget *parent = nullptr);

    void SetTypes(const EngineTypes &types) { m_types = types; }
    bool SubmitterLimitVisible() const { return m_limitVisible; }
    void SetSubmitterLimitVisible(bool visible);
    /// Off: the limit is shown, not chosen.
    void SetAllowCustomLimits(bool allow) { m_allowCustomLimits = allow; }
    bool SubmitOneVisible() const;
    void SetSubmitOneVisible(bool visible);
    void SetShowSubmittingIncludes(bool show);

    /// Any name, the generic engine's or an empty one included. `fedEngine` is the chosen one of
    /// those that a site feeds: the figures are its own then.
    void ShowEngineInfo(const QString &name, const QString &fedEngine = {});

private:
    enum Row { TypeRow = 1, DomainRow, LimitRow, PopularityRow, AlexaRow };
    QLabel *AddRow(Row row, const QString &caption, int textNumber, QWidget *value,
                   const QString &toolTip = {});
    void ShowFigures(const QString &popularity, const QString &alexaRating);
    void ShowIncludes(const QString &includes);
    void FillSubmissionLimits();

    void lblInfoDomain_Click();
    void lblInfoComments_Click();
    void chkPreferred_Click(bool checked);

    // Submission limits

    void cboSubmissionLimit_Click(int index);
    void chkSubmitOne_Click(bool checked);
    /// Empty when the user cancels.
    std::optional<int> AskForLimit();
    bool ValidateNewLimit(int limit) const;
    /// No limit is the recommended one.
    void ApplySubmissionLimit(std::optional<int> limit);
    /// False when the user keeps one submission a day for all engines.
    bool LeaveSubmitOne();
    void SetLimitOfShownEngines(std::optional<int> limit);
    void StoreSubmitOne();

    EngineCatalogue &m_catalogue;
    EngineTypes m_types;
    SubmissionLimits::Choices m_limits;
    QString m_currentEngine;
    QString m_currentIncludes;
    bool m_limitVisible = false;
    bool m_allowCustomLimits = false;
    bool m_showSubmittingIncludes = false;

    QGridLayout *m_rows;
    LinkLabel *lblInfoType;
    LinkLabel *lblInfoDomain;
    LinkLabel *lblInfoSubmitLimit;
    QComboBox *cboSubmissionLimit;
    LinkLabel *lblInfoPopularity;
    LinkLabel *lblAlexaRating;
    QLabel *lblSubmittingIncludes;
    LinkLabel *lblInfoComments;
    QCheckBox *chkSubmitOne;
    QCheckBox *chkPreferred;
};
