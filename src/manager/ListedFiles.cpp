#include "manager/ListedFiles.h"

#include "manager/FolderListing.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/Questions.h"
#include "platform/RunTimeError.h"
#include "platform/TextFunctions.h"

#include <QFile>

using namespace Qt::StringLiterals;
using CommonProcs::GetFileExtension;

QString ListedFiles::NewName(const QString &oldName, const QString &typed, Extension extension)
{
    // Anything may have been pasted.
    if (!CommonProcs::IsValidFileName(typed) || CommonProcs::GetFileName(typed) != typed
        || typed.startsWith(u'.'))
        return {};
    const QString old = GetFileExtension(oldName);
    const bool complete = extension == Extension::Kept ? TextFunctions::SameText(GetFileExtension(typed), old)
                                                       : !GetFileExtension(typed).isEmpty();
    return complete ? typed : typed + u'.' + old;
}

bool ListedFiles::Rename(const FolderListing &folder, const QString &oldName, const QString &newName)
{
    if (CommonProcs::FileExists(folder.PathOf(newName))) {
        Questions::Tell(u"File Already Exists.  Can't rename"_s, u"Can't Rename"_s, Questions::Icon::Warning);
        return false;
    }
    QFile file(folder.PathOf(oldName));
    if (!file.rename(folder.PathOf(newName)))
        throw RunTimeError(ErrorNumber::PermissionDenied, u"frmMissionManager"_s,
                           u"Cannot rename %1: %2"_s.arg(file.fileName(), file.errorString()));
    return true;
}

bool ListedFiles::Delete(const QString &path, const QString &question)
{
    if (!Questions::Confirm(question + u"\r\n\r\n"_s + path, u"Verify"_s, Questions::Icon::None, false))
        return false;
    CommonModule::RemoveFile(path);
    return true;
}
