#include "toolhosts/windows/frmCloakwell.h"

#include "core/GlobalModule.h"
#include "toolhosts/windows/HostedTools.h"

#include <QAction>

using namespace Qt::StringLiterals;

frmCloakwell::frmCloakwell()
    : HostedToolWindow({u"Cloak Well Mission"_s,
                        u"ctlMission"_s,
                        u"cloakwell3.hlp",
                        1,
                        {7890, 5925, u"MainFormWidth"_s, u"MainFormHeight"_s}})
    , ctlMission(HostedTools::Cloakwell().MakeControl(*this))
{
    Host(ctlMission);
    mnuMissionViewResults->setText(u"&View Currently Selected File"_s);
    StateChanged();
    ctlMission->InitControl();
}

void frmCloakwell::SetCaption(const QString &sCaption)
{
    setWindowTitle(u"Cloak Well - "_s + sCaption);
}

void frmCloakwell::ShowStatus(const QString &text, double gaugeMaximum, bool keepGauge)
{
    GlobalModule::SetStatus(text, 0, gaugeMaximum, keepGauge);
}

void frmCloakwell::StateChanged()
{
    ShowRunning(ctlMission->IsRunning());
    mnuMissionViewResults->setEnabled(ctlMission->CanViewResults());
}

void frmCloakwell::ShowHelpContents()
{
    ShowHelpTopic(HostedTools::HelpContents);
}
