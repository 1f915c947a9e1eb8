#include "manager/ListedFiles.h"

#include "core/Containers.h"
#include "manager/FolderListing.h"
#include "manager/ListKinds.h"
#include "missions/MissionLock.h"
#include "missions/UploadLinks.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/Questions.h"
#include "platform/RunTimeError.h"
#include "platform/TextFunctions.h"
#include "scheduler/ScheduledFiles.h"
#include "scheduler/SchedulerClient.h"

#include <QFile>
#include <QScopeGuard>

using namespace Qt::StringLiterals;
using CommonProcs::GetFileExtension;

QString ListedFiles::NewName(const QString &oldName, const QString &typed, Extension extension)
{
    // "June/July" is one name.
    const QString name = typed.trimmed().replace(u'/', u'-').replace(u'\\', u'-');
    if (!CommonProcs::IsValidFileName(name) || name.startsWith(u'.'))
        return {};
    const QString old = GetFileExtension(oldName);
    const bool complete = extension == Extension::Kept ? TextFunctions::SameText(GetFileExtension(name), old)
                                                       : !GetFileExtension(name).isEmpty();
    return complete ? name : name + u'.' + old;
}

bool ListedFiles::Rename(const FolderListing &folder, const QString &oldName, const QString &newName,
                         bool isOpen)
{
    if (CommonProcs::FileExists(folder.PathOf(newName))) {
        Questions::Tell(u"File Already Exists.  Can't rename"_s, u"Can't Rename"_s, Questions::Icon::Warning);
        return false;
    }
    const QString oldPath = folder.PathOf(oldName);
    if (isOpen || (ListKinds::OfFile(oldName) && !MissionLock().GetMissionLock(oldPath))) {
        // Its window would save it under the old name again.
        Questions::Tell(u"This mission is open. Close it to rename it."_s, u"Can't Rename"_s,
                        Questions::Icon::Warning);
        return false;
    }
    const bool isUpload = GetFileExtension(oldName).toLower() == "umis"_L1;
    if (const QString user = isUpload ? MissionModule::OpenMissionWithUpload(oldPath) : QString();
        !user.isEmpty()) {
        // Its window would go on with the old name, and its next run would fail.
        Questions::Tell(u"%1 runs this mission, and is open. Close it to rename this one."_s.arg(
                            CommonProcs::GetFileName(user)),
                        u"Can't Rename"_s, Questions::Icon::Warning);
        return false;
    }
    QFile file(oldPath);
    if (!file.rename(folder.PathOf(newName)))
        throw RunTimeError(ErrorNumber::PermissionDenied, u"frmMissionManager"_s,
                           u"Cannot rename %1: %2"_s.arg(file.fileName(), file.errorString()));
    auto takeBack = qScopeGuard([&] { file.rename(oldPath); });
    CFileList renamed;
    renamed.Add(oldName, CommonProcs::GetFolder(oldPath), GetFileExtension(oldName),
                CommonProcs::GetFolder(oldPath), newName);
    ScheduledFiles::Follow(renamed);
    takeBack.dismiss();
    if (isUpload)
        MissionModule::FollowUploadMission(oldPath, folder.PathOf(newName));
    return true;
}

bool ListedFiles::Delete(const QString &path, const QString &question)
{
    if (!Questions::Confirm(question + u"\r\n\r\n"_s + path, u"Verify"_s, Questions::Icon::None, false))
        return false;
    CommonModule::RemoveFile(path);
    SchedulerClient::TellStillScheduled(path);
    MissionModule::TellStillUploading(path);
    return true;
}
