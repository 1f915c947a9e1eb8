#pragma once

#include "toolhosts/windows/HostedToolWindow.h"

/// A mission of the meta-tag tool, or one page that its tag finder has opened.
class frmTagsmith : public HostedToolWindow, private TagsmithCtl::Events {
    Q_OBJECT
public:
    frmTagsmith();

    bool OpenMission(const QString &path) override { return ShowIfOpened(TS->OpenMission(path)); }
    bool ShowFromDuplicateFinder(const QString &File, int DisplayTab);

    TagsmithCtl *const TS;

private:
    void SetState(bool bRunning) override { ShowRunning(bRunning); }
    void SetModified(bool bModified) override { ShowModified(bModified); }
    void ShowHelpID(int nId) override { ShowHelpTopic(nId); }
    void ShowHelpContents() override;

    void MissionDeleted() override { TS->SetModified(false); }
    void Form_Unload() override;

    bool FromDuplicateFinder = false;
};
