#pragma once

#include "controls/ToolWindow.h"
#include "toolhosts/windows/ToolControls.h"

/// The meta-tag tool's search for duplicate or missing tags. It has no mission.
class frmTSDuplicateFinder : public ToolWindow, private TSDuplicateTagFinderCtl::Events {
    Q_OBJECT
public:
    enum Mode { DuplicateTags = 0, MissingTags = 1 };
    frmTSDuplicateFinder();

    void ShowFromMDI(Mode MissionType);
    /// A page that it opened was changed.
    void DataChangedByMainForm(const QString &File) { TSD->DataChanged(File); }
    bool ShowHelp() override;

private:
    void EditFile(const QString &File, int DisplayTab) override;
    void CloseClick() override { Unload(); }
    void ShowHelpID(int nId) override;
    void ShowHelpContents() override;

    bool Form_QueryUnload() override;
    /// Esc is the control's here.
    void keyPressEvent(QKeyEvent *event) override { QWidget::keyPressEvent(event); }

    TSDuplicateTagFinderCtl *const TSD;
};
