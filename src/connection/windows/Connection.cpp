#include "connection/windows/Connection.h"

#include "connection/DedicatedLine.h"
#include "connection/windows/RASEntryForm.h"
#include "core/GlobalModule.h"
#include "platform/AwaitedNetwork.h"
#include "platform/CommonModule.h"
#include "platform/Screen.h"
#include "platform/SettingsFile.h"

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {
/// The user has gone through the settings after a failed test, and is not asked again.
bool settingsConfirmed = false;

bool IsTestSwitchedOff()
{
    return SettingsFile::Read(u"Connecting", u"ForceDedicated").compare("TRUE"_L1, Qt::CaseInsensitive) == 0
        || SettingsFile::ReadInt(u"Connecting", u"ExistingConnectionTimeOut") == -1;
}

bool IsHostAvailable()
{
    const DedicatedLine line = DedicatedLine::Read();
    if (!line.IsTested())
        return true; // taken for granted, so nothing is claimed
    const BusyPointer busy;
    GlobalModule::SetStatus(GetLocalizedText(3214, u"Verifying connection, please wait."_s) + u".."_s);
    bool available = line.VerifyDedicatedHost();
    while (!available && AwaitedNetwork::PauseForIt())
        available = line.VerifyDedicatedHost();
    GlobalModule::SetStatus(available ? GetLocalizedText(10451, u"Connection Verified"_s)
                                      : GetLocalizedText(10452, u"Connection Unavailable"_s));
    return available;
}

void TellNoConnection()
{
    Questions::Ask({.Text = GetLocalizedText(
                        10408,
                        u"No connection to the Internet was found.  Connect this computer to the network "
                        "before continuing."_s),
                    .Title = GetLocalizedText(10407, u"Connect Error"_s),
                    .Picture = Questions::Icon::Warning,
                    .HelpTopic = RASEntryForm::ProblemsHelpTopic});
}
} // namespace

bool Connection::InsureConnection(bool DontDisplayDialog)
{
    if (IsTestSwitchedOff() || IsHostAvailable())
        return true;
    if (!settingsConfirmed && !GlobalModule::UnattendedRun && !DedicatedLine::Read().AutoConnect) {
        if (DontDisplayDialog || !RASEntryForm::SetConnectionParameters(true))
            return false;
        settingsConfirmed = true;
        if (IsHostAvailable())
            return true;
    }
    TellNoConnection();
    return false;
}

void GlobalModule::ConnectionSettings()
{
    RASEntryForm::SetConnectionParameters(false);
}
