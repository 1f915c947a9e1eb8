#pragma once

#include <QDialog>

class LinkToolOptions;
class MissionsPage;
class Profile;
class QButtonGroup;
class QPushButton;
class QStackedWidget;
class RunOptions;
class Schedule;
class TabControl;
struct EventEntry;

/// The event editor. It is accepted when it has stored the event.
class frmScheduleEvent : public QDialog {
    Q_OBJECT
public:
    enum Tab { ApplicationTypeTab = 1, MissionsTab, TimeTab, OptionsTab, SubmitterOptionsTab };

    explicit frmScheduleEvent(QWidget *owner);
    /// Loads the event; a number that has none gives a new one, which runs the mission if one is named.
    void Init(int eventID, Tab startTab, const QString &missionFilePath = {});

private:
    /// As the key AppType has them
    enum AppType { MainProgram = 1, LinkTool, OtherApplication };

    QWidget *BuildApplicationTypes();
    QLayout *BuildButtons();
    AppType GetAppType() const;
    AppType StoredAppType(const Profile &store, const EventEntry &event) const;
    void ShowAppTypePages();
    void SetDefaultProgram();
    void optAppType_Click();
    void PutEmailOnCommandLine();
    void LoadTime(const Profile &store, const EventEntry &event);
    void MissionsChanged();
    void TabChanged();

    void FinishedButton_Click();
    bool Validate();
    bool ValidateTime();
    bool IsTimeChanged() const;
    void SaveEventData(Profile &store) const;

    TabControl *m_oTab;
    QButtonGroup *optAppType;
    MissionsPage *m_missions;
    Schedule *m_schedule;
    RunOptions *m_options;
    LinkToolOptions *m_linkToolOptions;
    QStackedWidget *m_optionPages;
    QPushButton *cmdBack;
    QPushButton *cmdNext;

    int ThisEventIndex = 0;
    double LoadedStartDateTime = 0;
    qint32 LoadedFrequencyVal = 0;
    bool m_hasBegun = false; ///< a sound event that is stored: its start may lie in the past
};
