#include "upgrade/MigrationChoices.h"

#include "platform/CommonProcs.h"

using namespace Qt::StringLiterals;

QStringList MigrationChoices::MissionsIn(const QString &folder)
{
    if (!CommonProcs::FolderExists(folder))
        return {};
    QStringList names;
    for (const QString &mask : {u"*.mis"_s, u"*.smis"_s, u"*.gmis"_s, u"*.cmis"_s, u"*.umis"_s})
        names += CommonProcs::FileNames(folder, mask);
    return names;
}
