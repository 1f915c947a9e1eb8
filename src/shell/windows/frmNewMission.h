#pragma once

#include "controls/ToolWindow.h"

class MainMDIForm;
class QCheckBox;
class QLabel;
struct MissionKind;

/// Lets the user pick the kind of a mission to create or to open.
class frmNewMission : public ToolWindow {
    Q_OBJECT
public:
    enum class Mode { New, Open };
    frmNewMission(MainMDIForm &frame, Mode mode);

    bool UsedAsOpenMissionForm() const { return m_mode == Mode::Open; }

private:
    QWidget *BuildChoices();
    void Describe(const MissionKind &kind);
    void Pick(const MissionKind &kind);
    void Form_Unload() override;

    MainMDIForm &m_frame;
    Mode m_mode;
    QLabel *m_kindName;
    QLabel *lblButtonHelp;
    QCheckBox *chkCloseOnNew;
};
