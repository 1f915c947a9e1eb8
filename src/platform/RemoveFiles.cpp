#include "platform/RemoveFiles.h"

#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"

void CommonModule::RemoveFiles(const QString &folder, const QString &pattern, bool ignoreErrors)
{
    QStringList files;
    CommonProcs::AddFilesToCollection(files, folder, pattern);
    for (const QString &path : files)
        RemoveFile(path, ignoreErrors);
}
