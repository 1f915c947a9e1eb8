#include "core/SiteFolder.h"

#include "platform/CommonProcs.h"
#include "platform/SettingsFile.h"

#include <QDir>
#include <QStandardPaths>

using namespace Qt::StringLiterals;

namespace {
const QString Key = u"SiteFolder"_s;
}

QString SiteFolder::Last()
{
    for (const QString &folder : {SettingsFile::Read(u"Application", Key),
                                  QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation)}) {
        if (CommonProcs::FolderExists(folder))
            return folder;
    }
    return QDir::homePath();
}

void SiteFolder::Remember(const QString &folder)
{
    SettingsFile::Write(u"Application", Key, folder);
}
