#include "shell/windows/frmNewMission.h"

#include "controls/Layouts.h"
#include "core/Switches.h"
#include "platform/ConnectHandler.h"
#include "platform/SettingsFile.h"
#include "platform/windows/HelpTopics.h"
#include "shell/windows/IconView.h"
#include "shell/windows/ImageList.h"
#include "shell/windows/Looks.h"
#include "shell/windows/MainMDIForm.h"
#include "shell/windows/MissionKinds.h"
#include "toolhosts/windows/HostedTools.h"

#include <QCheckBox>
#include <QLabel>
#include <QPushButton>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

namespace {
constexpr int HelpTopic = 199;
constexpr QStringView CloseOnNewKey = u"CloseOnNew";
} // namespace

frmNewMission::frmNewMission(MainMDIForm &frame, ChooserMode mode)
    : ToolWindow({8280, 6280, u"NewMissionWidth"_s, u"NewMissionHeight"_s})
    , m_frame(frame)
    , m_mode(mode)
    , m_kindName(Heading({}, 1.1))
    , lblButtonHelp(Named(Paragraph({}), u"lblButtonHelp"_s))
    , chkCloseOnNew(new QCheckBox)
{
    const bool opens = UsedAsOpenMissionForm();
    Named(this, u"frmNewMission"_s, opens ? 4608 : 25900);
    setWindowTitle(opens ? u"Open Mission"_s : u"New Mission"_s);
    Named(chkCloseOnNew, u"chkCloseOnNew"_s, opens ? 4610 : 25907);
    chkCloseOnNew->setText(opens ? u"Do not display this Mission Type selection window again."_s
                                 : u"Close this window when new mission is created."_s);
    chkCloseOnNew->setChecked(!opens && SettingsFile::ReadInt(u"Application", CloseOnNewKey) > 0);

    auto *cmdHelp = Named(new QPushButton(u"Help"_s), u"cmdHelp"_s);
    auto *cmdClose = Named(new QPushButton(u"Close"_s), u"cmdClose"_s);
    ConnectHandler(cmdHelp, &QPushButton::clicked, this, &frmNewMission::ShowHelp);
    ConnectHandler(cmdClose, &QPushButton::clicked, this, &ToolWindow::Unload);

    auto *middle = new QHBoxLayout;
    middle->addStretch();
    middle->addWidget(BuildChoices(), 1);
    middle->addStretch();
    auto *page = new QWidget;
    auto *column = new QVBoxLayout(page);
    column->setContentsMargins({});
    column->addStretch(2);
    column->addLayout(middle);
    column->addStretch(3);
    auto *layout = new QVBoxLayout(this);
    layout->addWidget(page, 1);
    layout->addWidget(chkCloseOnNew);
    layout->addLayout(ButtonRow({cmdHelp}, {cmdClose}));
    Describe(Kinds().first());
    InitChildForm(page);
}

bool frmNewMission::ShowHelp()
{
    if (m_mode == ChooserMode::MetaTags)
        HostedTools::ShowHelp(HostedTools::TagsmithHelp, 1);
    else
        HelpTopics::Show(HelpTopic);
    return true;
}

const QList<MissionKind> &frmNewMission::Kinds() const
{
    return m_mode == ChooserMode::MetaTags ? MissionKinds::MetaTagTools() : MissionKinds::All();
}

QWidget *frmNewMission::BuildChoices()
{
    const bool opens = UsedAsOpenMissionForm();
    QLabel *lblHeading =
        Named(Heading(opens ? u"Select a Mission Type to Open:"_s : u"Create a New Mission:"_s, 1.6),
              u"lblHeading"_s, opens ? 4609 : 25922);
    if (m_mode == ChooserMode::MetaTags)
        Named(lblHeading, u"lblHeading"_s, 0)->setText(u"Select a Mission Type to Create:"_s);
    auto *IconView1 = Named(new IconView, u"IconView1"_s);
    for (const MissionKind &kind : Kinds())
        IconView1->AddIcon(ImageList::Picture(kind.Name), kind.Name, kind.Purpose, int(kind.Type));
    ConnectHandler(IconView1, &IconView::ButtonHover, this,
                   [this](int item) { Describe(MissionKinds::Of(MissionType(item))); });
    ConnectHandler(IconView1, &IconView::ButtonClick, this,
                   [this](int item) { Pick(MissionKinds::Of(MissionType(item))); });

    // Room for the longest description, so that nothing moves under the mouse.
    lblButtonHelp->setFixedHeight(6 * fontMetrics().lineSpacing());
    lblButtonHelp->setAlignment(Qt::AlignTop);

    auto *choices = new QWidget;
    choices->setMaximumWidth(qMax(740, 52 * fontMetrics().lineSpacing()));
    auto *layout = new QVBoxLayout(choices);
    layout->addWidget(lblHeading);
    layout->addSpacing(8);
    layout->addWidget(IconView1);
    layout->addSpacing(12);
    layout->addWidget(m_kindName);
    layout->addWidget(lblButtonHelp);
    return choices;
}

void frmNewMission::Describe(const MissionKind &kind)
{
    m_kindName->setText(kind.Name);
    lblButtonHelp->setText(kind.Description);
}

void frmNewMission::Pick(const MissionKind &kind)
{
    if (UsedAsOpenMissionForm() && kind.HasFiles()) {
        const QString path = m_frame.GetOpenFilename({}, kind.Extension, kind.Filter, {});
        if (path.isEmpty())
            return;
        m_frame.OpenFile(path, false, false);
    } else {
        m_frame.NewMission(kind.Type);
    }
    if (chkCloseOnNew->isChecked())
        Unload();
}

void frmNewMission::Form_Unload()
{
    if (UsedAsOpenMissionForm())
        Switches::OpenMissionForm.Set(!chkCloseOnNew->isChecked());
    else
        SettingsFile::Write(u"Application", CloseOnNewKey, chkCloseOnNew->isChecked() ? u"1"_s : u"0"_s);
}
