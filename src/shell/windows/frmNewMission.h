#pragma once

#include "controls/ToolWindow.h"

class MainMDIForm;
class QCheckBox;
class QLabel;
struct MissionKind;

enum class ChooserMode { New, Open, MetaTags };

/// Lets the user pick the kind of a mission to create or to open.
class frmNewMission : public ToolWindow {
    Q_OBJECT
public:
    frmNewMission(MainMDIForm &frame, ChooserMode mode);

    bool UsedAsOpenMissionForm() const { return m_mode == ChooserMode::Open; }
    ChooserMode Mode() const { return m_mode; }
    bool ShowHelp() override;

private:
    const QList<MissionKind> &Kinds() const;
    QWidget *BuildChoices();
    void Describe(const MissionKind &kind);
    void Pick(const MissionKind &kind);
    void Form_Unload() override;

    MainMDIForm &m_frame;
    ChooserMode m_mode;
    QLabel *m_kindName;
    QLabel *lblButtonHelp;
    QCheckBox *chkCloseOnNew;
};
