#include "shell/UserTools.h"

#include "core/modRankora.h"
#include "platform/Questions.h"
#include "platform/SettingsFile.h"
#include "settings/ApplicationSettings.h"

#include <QProcess>

using namespace Qt::StringLiterals;

namespace {
constexpr QStringView Section = u"Application";
constexpr QStringView Key = u"UserTools";
constexpr QChar Separator = u'|';

void Store(const QStringList &paths)
{
    SettingsFile::Write(Section, Key, paths.join(Separator));
}

void Refuse(const QString &why)
{
    Questions::Tell(why, AppInfo::ProductName(), Questions::Icon::Warning);
}
} // namespace

namespace UserTools {

QStringList Paths()
{
    return SettingsFile::Read(Section, Key).split(Separator, Qt::SkipEmptyParts).mid(0, Capacity);
}

QString Caption(const QString &path)
{
    return modRankora::GetFileBaseName(path);
}

void Add(const QString &path)
{
    const QStringList paths = Paths();
    if (paths.contains(path))
        return;
    if (!IsProgramFile(path) || path.contains(Separator))
        Refuse(u"%1 is not an existing program file!"_s.arg(path));
    else if (paths.size() == Capacity)
        Refuse(u"There is room for %1 tools. Remove one from the sidebar first."_s.arg(Capacity));
    else
        Store(paths + QStringList{path});
}

void Remove(const QString &path)
{
    QStringList paths = Paths();
    paths.removeAll(path);
    Store(paths);
}

void Run(const QString &path)
{
    if (!QProcess::startDetached(path, {}, CommonProcs::GetFolder(path)))
        Refuse(u"The program %1 cannot be started."_s.arg(path));
}
} // namespace UserTools
