#pragma once

#include "controls/MultiList.h"
#include "submitter/SubmitterPage.h"

#include <functional>

/// The rows of a submitter mission, by page and engine, each with its last submission. The
/// recommended ones follow the mission's own; they are always ticked, and never saved.
class SubmissionList : public MultiList {
    Q_OBJECT
public:
    static constexpr int MostRows = 32767;

    SubmissionList();

    /// The rows' addresses, their dates and the recommendations depend on it.
    const QString &Domain() const { return m_domain; }
    void SetDomain(const QString &domain);
    void ShowRecommended(bool show);

    SubmitterPage Row(int row) const;
    SubmitterPages Rows() const { return FirstRows(Count()); }
    SubmitterPages OwnRows() const { return FirstRows(OwnCount()); }
    int OwnCount() const { return Count() - m_nRecommendedRows; }
    bool IsOwnRow(int row) const { return row >= 1 && row <= OwnCount(); }

    void SetOwnRows(const SubmitterPages &pages);
    /// Takes the page's tick and flags.
    void SetRow(int row, const SubmitterPage &page);
    /// A ticked page ticks a row that is there already. False when not all found room.
    bool Add(const SubmitterPages &pages);
    /// Of the mission's own rows.
    void RemoveIf(const std::function<bool(const SubmitterPage &)> &condition);
    /// The first one, unless there is one.
    void EnsureCurrentRow() { SetCurrentIndex(qMax(CurrentIndex(), 1)); }
    /// Reads the recommendations and the dates anew.
    void Refresh();
    void RefreshLastSubmittedColumn();

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    enum Column { PageColumn = 1, EngineColumn, DateColumn };

    SubmitterPages FirstRows(int count) const;
    /// `position` 0 is the place in the order.
    bool AddRow(const SubmitterPage &page, int position);
    void AddRecommendedSubmissions();
    void RemoveTrailingRows();
    void FormatCell(int row, int column, QString &text, QString &toolTip) const;

    QString m_domain;
    bool m_showRecommended = false;
    int m_nRecommendedRows = 0;
};
