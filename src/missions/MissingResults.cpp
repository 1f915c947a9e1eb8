#include "missions/MissingResults.h"

#include "platform/CommonProcs.h"
#include "platform/DateValue.h"
#include "platform/KeyedDataFile.h"

#include <QDir>

using namespace Qt::StringLiterals;

QString MissionModule::MissingResultsFolder(const KeyedDataFile &mission)
{
    const QString folder = mission.GetText(u"OutputPath"_s);
    const bool hasRun = mission.GetValue(u"LastRunDate"_s).value<DateValue>().Days != 0;
    const bool isGone =
        !CommonProcs::FolderExists(folder) || QDir(CommonProcs::NormalizePath(folder)).isEmpty();
    return hasRun && isGone ? folder : QString();
}
