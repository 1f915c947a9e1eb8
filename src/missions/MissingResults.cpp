#include "missions/MissingResults.h"

#include "platform/CommonProcs.h"
#include "platform/DateValue.h"
#include "platform/KeyedDataFile.h"
#include "platform/TextFunctions.h"

#include <QDir>

using namespace Qt::StringLiterals;
using CommonProcs::StripTrailingBackslash;

QString MissionModule::MissingResultsFolder(const KeyedDataFile &mission)
{
    const QString folder = mission.GetText(u"OutputPath"_s);
    const bool hasRun = mission.GetValue(u"LastRunDate"_s).value<DateValue>().Days != 0;
    return MissingResultsFolder(folder, mission.GetText(u"LastResultsPath"_s, hasRun ? folder : QString()));
}

QString MissionModule::MissingResultsFolder(const QString &folder, const QString &lastResultsPath)
{
    // Another one was chosen since, and may well be new.
    if (!TextFunctions::SameText(StripTrailingBackslash(folder), StripTrailingBackslash(lastResultsPath)))
        return {};
    const bool isGone =
        !CommonProcs::FolderExists(folder) || QDir(CommonProcs::NormalizePath(folder)).isEmpty();
    return isGone ? folder : QString();
}
