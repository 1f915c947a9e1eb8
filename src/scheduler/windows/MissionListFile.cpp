#include "scheduler/windows/MissionListFile.h"

#include "controls/frmInputFileName.h"
#include "platform/AppInfo.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/Questions.h"
#include "platform/SameFile.h"
#include "scheduler/EventCommandLine.h"

using namespace Qt::StringLiterals;
using namespace CommonProcs;
using CommonModule::GetLocalizedText;

namespace {
QString ProposedPath(const QString &list)
{
    const QString first = RemoveExtension(GetFileName(EventCommandLine::Unescaped(list.section(u',', 0, 0))));
    for (int number = 0;; ++number) {
        const QString name = first + (number > 0 ? QString::number(number) : QString()) + u"-list.txt"_s;
        if (const QString path = PathJoin(AppInfo::UserDataFolder(), name); !FileExists(path))
            return path;
    }
}

QString Completed(QString answer)
{
    if (!answer.endsWith(".txt"_L1, Qt::CaseInsensitive))
        answer += answer.endsWith(u'.') ? "txt"_L1 : ".txt"_L1;
    return IsAbsolutePath(answer) ? answer : PathJoin(AppInfo::UserDataFolder(), answer);
}

bool MayOverwrite()
{
    return Questions::Confirm(
        GetLocalizedText(10909,
                         u"The file you selected already exists. Do you want to overwrite this file?"_s)
            + u"\r\n\r\n"_s
            + GetLocalizedText(
                10969,
                u"(CAUTION: if this file is an existing mission list and is currently referenced by "
                "another Scheduler event, overwriting it may cause problems!)"_s),
        GetLocalizedText(10970, u"File Exists"_s), Questions::Icon::Warning);
}

/// Empty when the user cancels.
QString AskForPath(const QString &proposal, const QString &applicationName, QWidget *owner)
{
    const QString prompt = GetLocalizedText(
        11000,
        u"The command line would be longer than 512 characters, so your mission names will be stored in a "
        "single text file with the name you choose. Please enter a unique name to store the list of "
        "missions that %1 will run:"_s,
        {{u"%1"_s, applicationName}});
    for (;;) {
        const QString answer = frmInputFileName::GetFileName(
            prompt, GetLocalizedText(10975, u"Mission List"_s), proposal,
            GetLocalizedText(11001, u"Mission List Files (*.txt)|*.txt|"_s), owner);
        if (answer.isEmpty())
            return {};
        if (const QString path = Completed(answer); !FileExists(path) || MayOverwrite())
            return path;
    }
}
} // namespace

QString WriteMissionListFile(const QString &list, const QString &knownFile, const QString &applicationName,
                             QWidget *owner)
{
    QString path = FileExists(knownFile) ? knownFile : AskForPath(ProposedPath(list), applicationName, owner);
    while (!path.isEmpty() && !ReplaceFile(RealPath(path), list.toUtf8() + "\r\n").isEmpty()) {
        Questions::Tell(GetLocalizedText(10910, u"Unable to write to '%1'. Please enter a valid file name."_s,
                                         {{u"%1"_s, path}}),
                        GetLocalizedText(10971, u"Invalid File"_s), Questions::Icon::Error);
        path = AskForPath(path, applicationName, owner);
    }
    return path;
}
