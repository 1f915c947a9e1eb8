/*
 * Hands a downloaded installer over to the system, or remembers it until a user can run it. Run
 * either starts the file and ends this program, leaves the path pending because a mission is
 * unsaved, or tells why it failed. The pending path lies in the user store, with a copy in the
 * settings file. OfferPending reads it through Pending, asks the user and passes it to Run.
 */
#include "updates/Installer.h"

#include "core/GlobalModule.h"
#include "platform/CommonModule.h"
#include "platform/RunTimeError.h"
#include "platform/SettingsFile.h"
#include "updates/SignedProgram.h"
#include "updates/UpdateHost.h"

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {
const QString PendingKey = u"UpdatePending"_s;
}

bool Installer::Run(const QString &path, UpdateHost &host)
{
    if (!host.SaveAllOpenForms()) {
        SetPending(path);
        Questions::Tell(u"A mission is not saved, so the update will be offered again at the next start."_s,
                        GetLocalizedText(10492, u"Program Update is Pending"_s));
        return true;
    }
    try {
        SignedProgram::Start(path);
    } catch (const RunTimeError &error) {
        QString text = GetLocalizedText(
            5310, u"Error while attempting to load %1: %2 %3.\r\nYou may start the installer yourself: %4."_s,
            {{u"%1"_s, path},
             {u"%2"_s, QString::number(error.Number)},
             {u"%3"_s, error.Description},
             {u"%4"_s, path}});
        // SignedProgram::Start throws this number when the signature does not pass. The text with
        // the advice to start the file by hand is then replaced by the bare reason.
        if (error.Number == ErrorNumber::PermissionDenied) // nobody is advised to run that one
            text = path + u"\r\n"_s + error.Description;
        Questions::Tell(text, GetLocalizedText(5311, u"Setup Load Error"_s), Questions::Icon::Warning);
        return false;
    }
    // Reached only once the installer runs as a detached process, so that it outlives this
    // program.
    host.TERMINATEPROGRAM(true);
    return true;
}

QString Installer::Pending()
{
    const QString path = GlobalModule::UserStore.GetText(PendingKey);
    if (path.isEmpty() || CommonProcs::FileExists(path))
        return path;
    SetPending({}); // or it would hold up all updates of a computer where only schedules run
    return {};
}

void Installer::SetPending(const QString &path)
{
    GlobalModule::UserStore.SetValue(PendingKey, path, true);
    SettingsFile::Write(u"Check Update", u"UpdateFound", TextFunctions::BooleanText(!path.isEmpty()));
    SettingsFile::Write(u"Check Update", u"UpdateFileName", path);
}

bool Installer::OfferPending(UpdateHost &host)
{
    const QString path = Pending();
    if (path.isEmpty())
        return true;
    const QString question = GetLocalizedText(
        10491, u"A program update was previously downloaded but has not yet been installed. Install Now?"_s);
    if (!Questions::Confirm(question, GetLocalizedText(10492, u"Program Update is Pending"_s)))
        return false;
    // Cleared before Run, which may set the same path pending again when a mission is unsaved.
    // Clearing it afterwards would wipe out that new wait.
    SetPending({});
    Run(path, host);
    return true;
}
