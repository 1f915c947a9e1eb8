/*
 * Decides what a program start does about updates, in a fixed order. An installer that waits is
 * offered first, and the rest is skipped when the user leaves it waiting or no update site is set.
 * An empty engine list then leads to an offer to replace the definitions, and otherwise the daily
 * check runs if the switches, the date and the user allow it. Both go on through GetUpdates of the
 * main window.
 */
#include "updates/StartCheck.h"

#include "core/GlobalModule.h"
#include "core/MainWindowHost.h"
#include "core/Switches.h"
#include "core/UpdateSite.h"
#include "platform/CommonModule.h"
#include "platform/SettingsFile.h"
#include "updates/Installer.h"

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {
constexpr QStringView Section = u"Check Update";

/// Whether the program may go to the Internet of its own accord.
bool complyWithInternetConnectionPolicy()
{
    if (Switches::AutoConnectInternet.IsOn())
        return true;
    // The numbers follow the order of the buttons below, so the two must change together. An
    // answer that is neither Yes nor Always counts as a refusal.
    enum { Yes = 1, No, Always };
    const int answer =
        Questions::Ask({.Text = u"To perform this operation, we are required to establish an Internet "
                                "connection.  Do you want to continue? \r\n"_s,
                        .Title = AppInfo::ProductName(),
                        .Picture = Questions::Icon::Question,
                        .Buttons = {u"&Yes"_s, u"&No"_s, u"&Always Yes"_s}});
    if (answer == Always)
        Switches::AutoConnectInternet.Set(true);
    return answer == Yes || answer == Always;
}

void ReplaceEmptyDefinitions()
{
    const int answer =
        Questions::Ask({.Text = GetLocalizedText(
                            10496,
                            u"Your configuration files appear to be out of date.  A new version will now "
                            "be downloaded to ensure proper operation of the program."_s),
                        .Title = GetLocalizedText(10497, u"Config Out Of Date"_s),
                        .Picture = Questions::Icon::Warning,
                        .Buttons = {u"OK"_s, u"Cancel"_s}});
    if (answer == 1)
        MainWindowHost::Required().GetUpdates(true, false, false);
}

void CheckOnceADay()
{
    constexpr QStringView Key = u"LastCheckForAllUpdates";
    // The question comes last, so nobody is asked when checks are off or today's has been made.
    // After a No the date stays as it was, and the next start asks again.
    if (!UpdateSite::ChecksAreOn()
        || CommonProcs::TextToDate(SettingsFile::Read(Section, Key)) == Dates::Today()
        || !complyWithInternetConnectionPolicy())
        return;
    // Noted before the check runs, so one that fails also counts for today and is not repeated
    // until tomorrow.
    SettingsFile::Write(Section, Key, CommonProcs::DateToText(Dates::Today()));
    MainWindowHost::Required().GetUpdates(true, true, false);
}
} // namespace

void CheckForUpdatesAtStart(UpdateHost &host)
{
    if (!Installer::OfferPending(host) || !UpdateSite::IsSet())
        return;
    if (GlobalModule::EngineDefinitionStore.GetText(GlobalModule::EngineListKey).isEmpty())
        ReplaceEmptyDefinitions();
    else
        CheckOnceADay();
}
