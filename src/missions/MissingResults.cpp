#include "missions/MissingResults.h"

#include "platform/CommonProcs.h"
#include "platform/DateValue.h"
#include "platform/KeyedDataFile.h"

using namespace Qt::StringLiterals;

QString MissionModule::MissingResultsFolder(const KeyedDataFile &mission)
{
    const QString folder = mission.GetText(u"OutputPath"_s);
    const bool hasRun = mission.GetValue(u"LastRunDate"_s).value<DateValue>().Days != 0;
    return hasRun && !CommonProcs::FolderExists(folder) ? folder : QString();
}
