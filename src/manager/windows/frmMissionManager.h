#pragma once

#include "controls/ToolWindow.h"
#include "manager/windows/OfferedTool.h"

class MissionsPane;
class QFrame;
class QLabel;
class WebPagesPane;

/// Lists the missions of one folder and the web pages of another. The user's closing only hides
/// it, so that it is back at once, with lists that have followed the disk meanwhile.
class frmMissionManager : public ToolWindow {
    Q_OBJECT
public:
    explicit frmMissionManager(const OfferedTools &tools);

    /// Brings the missions of that kind to the front; MissionType::Any all of them.
    void ShowMissionList(MissionType type);
    void AddFolderToMissionMRU(const QString &folder);
    QString CurrentMissionDirectoy() const;
    MissionType CurrentType() const;

    bool ShowHelp() override;
    bool HidesOnClose() const override { return true; }

protected:
    bool event(QEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;

private:
    void BuildLoadStatus();
    void ShowLoadStatus(int found, int loaded, bool done);
    void Form_Unload() override;

    TabControl *picTab;
    MissionsPane *picMissions;
    WebPagesPane *picWebPages;
    QFrame *fraLoadStatus;
    QLabel *lblWebPageLoadProgress = nullptr;
    QLabel *lblMissionFoundProgress = nullptr;
    QLabel *lblMissionLoadProgress = nullptr;
    bool m_listsLoaded = false;
};
