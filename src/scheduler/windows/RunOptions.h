#pragma once

#include <QList>
#include <QObject>

class PairOption;
class Profile;
class QCheckBox;
class QLabel;
class QLineEdit;
class Schedule;

/// The main program's options, on two pages of the event editor. Each lives twice: in its controls,
/// and as a token that it keeps up to date in the command line.
class RunOptions : public QObject {
    Q_OBJECT
public:
    RunOptions(QLineEdit *commandLine, const Schedule *schedule, QObject *parent);

    QWidget *picOptions;
    QWidget *picSubmitterOptions;

    /// Another program's command line gets no tokens. Changing this adds or removes those of the
    /// options that are on.
    void SetInUse(bool inUse);
    /// Offers the options for the kinds of missions that are there, and withdraws the others.
    void FollowMissions(const QStringList &missions);
    /// What suits a submitter mission with the chosen recurrence.
    void SetSubmitterDefaults();
    void ShowReRunTime();

    /// The stored command line stands in its box already.
    void Load(const Profile &store, const QString &section);
    void Save(Profile &store, const QString &section) const;
    bool Validate();

private:
    /// A check box that stands for one word.
    struct Flag {
        QCheckBox *Box;
        QString Word;
        QString Key;
    };
    void BuildOptions();
    void BuildSubmitterOptions();
    QCheckBox *AddFlag(QCheckBox *box, const QString &word, const QString &key);
    PairOption *AddPair(PairOption *option);
    QString SectionOf(const Flag &flag, const QString &eventSection) const;
    void Put(const Flag &flag);
    void Put(const PairOption *option);
    void PutThoseThatAreOn();

    void ChkAutoselect_Click(bool on);
    void chkReRun_Click(bool on);
    void CheckReRunConflict();

    QLineEdit *CommandLineText;
    const Schedule *m_schedule;
    QList<Flag> m_flags;
    QList<PairOption *> m_pairs;
    PairOption *m_slowSearch = nullptr;
    PairOption *m_slowSubmit = nullptr;
    QCheckBox *CloseCheck = nullptr;
    QLineEdit *txtLogDays = nullptr;
    QCheckBox *chkHideLog = nullptr;
    QWidget *m_submitterFlags = nullptr;
    QCheckBox *ChkAutoselect = nullptr;
    QCheckBox *chkReRun = nullptr;
    QLabel *txtReRun = nullptr;
    bool m_inUse = true;
    bool AutoSelectWarned = false;
};
