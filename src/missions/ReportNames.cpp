#include "missions/ReportNames.h"

#include "core/CFile.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/DateValue.h"
#include "platform/TextFunctions.h"

#include <QDate>
#include <QFileInfo>

using namespace Qt::StringLiterals;

namespace {
constexpr int DatePosition = 9; // behind "archive_" and the type letter

QString NumberText(int missionId)
{
    return missionId == 0 ? QString() : QString::number(missionId);
}

QString DateText(const QDate &date)
{
    return date.isValid() ? date.toString(u"yyyyMMdd"_s) : QString();
}
} // namespace

namespace MissionModule {

QString CREATEMENUFILENAME(int missionId)
{
    return u"Menu-%1.htm"_s.arg(NumberText(missionId));
}

QString CREATEEXTRAREPORTNAME(const QString &kind, const MissionDataType &mission)
{
    return kind + u'-' + NumberText(mission.MissionID) + u".htm"_s;
}

QString CREATEDETAILFILENAME(const MissionDataType &mission, const QString &name)
{
    return CREATEEXTRAREPORTNAME(u"Detail-"_s + name, mission);
}

QString FILENAMEFROMDATE(double date, const QString &prefix, const QString &extension, const QString &type,
                         const QString &baseName)
{
    const QString dated = type + DATETOLONG(date);
    if (prefix.isEmpty())
        return dated + baseName + u'.' + extension;
    return prefix + u'_' + dated + u'-' + baseName + u'.' + extension;
}

QString DATETOLONG(double date)
{
    // Day 0 is a date too here: archives of a mission that never ran are named by it.
    return DateText(Dates::ToDate(date));
}

QString DATEFROMFILENAME(const QString &filename, const QString &folder)
{
    if (!filename.startsWith(u"archive_"_s, Qt::CaseInsensitive))
        return NoFileDate.toString();
    const QString digits = filename.mid(DatePosition, 8);
    if (digits.startsWith(u'1') || digits.startsWith(u'2'))
        return DateText(QDate::fromString(digits, u"yyyyMMdd"_s));
    const QString path = CommonProcs::NormalizePath(CommonProcs::PathJoin(folder, filename));
    return DateText(QFileInfo(path).lastModified().date());
}

QString EXTRACTREPORTDATETIME(const QString &path)
{
    const QString comment = u"<-- Created on "_s;
    const QString footer = u"REPORT CREATED "_s;

    CFile file;
    file.OpenFile(path, CFile::ReadText);
    while (!file.EndOfFile()) {
        const QString line = file.ReadLine();
        if (const qsizetype at = line.indexOf(comment, 0, Qt::CaseInsensitive); at >= 0)
            return line.mid(at + comment.size(), 8);

        const QString upper = CommonModule::UpperCaseText(line);
        const qsizetype at = upper.indexOf(footer);
        if (at < 0)
            continue;
        const qsizetype start = at + footer.size();
        qsizetype end = upper.indexOf(u" BY "_s, start);
        if (end < 0)
            end = upper.indexOf(u"</CENTER>"_s, start);
        return end < 0 ? QString() : line.mid(start, end - start);
    }
    return {};
}
} // namespace MissionModule
