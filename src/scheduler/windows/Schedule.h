#pragma once

#include "scheduler/StartEntry.h"

#include <QWidget>

class QButtonGroup;
class QCheckBox;
class QComboBox;
class QLineEdit;
class QSpinBox;
class QVBoxLayout;

/// The page on which the user says on which days an event runs, and when for the first time.
class Schedule : public QWidget {
    Q_OBJECT
public:
    Schedule();

    /// As Recurrence has it; 0 for "Every :" without an entry.
    qint32 FrequencyVal() const;
    /// Leaves the start as it is. What is no recurrence shows as daily.
    void SetFrequencyVal(qint32 frequency);
    double StartDateTime() const { return Entry().Value(); }
    void SetStartDateTime(double start);

    /// Tells the user the first fault, and leads there.
    bool Validate();

signals:
    /// By the user; not for another count of weeks.
    void FrequencyChanged();

private:
    void BuildFrequency(QVBoxLayout *page);
    QLayout *BuildWeekdayBoxes();
    void FillWeekdaysList();
    void BuildStart(QVBoxLayout *page);

    void KindChosen(int kind);
    void EntryChosen(int index);
    void AdjustStartDate();
    void cmdSelectDate_Click();
    bool CheckWeeks();
    bool CheckStart();
    void SkipMissedRun();

    StartEntry Entry() const;
    void ShowDate(double date);
    qint32 TickedWeekdays() const;

    QButtonGroup *m_kinds; ///< their ids are the kinds of Recurrence
    QList<QCheckBox *> m_weekdays;
    QSpinBox *txtEveryNWeeks;
    QComboBox *lstWeekDays;
    QLineEdit *txtStartTime;
    QLineEdit *txtStartMonth;
    QLineEdit *txtStartDay;
    QLineEdit *txtStartYear;
    bool m_updating = false;
};
