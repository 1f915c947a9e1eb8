#include "core/OpenFileRegistry.h"

#include "core/GlobalModule.h"

using namespace Qt::StringLiterals;

namespace {
const QString Key = u"RecentFiles"_s;

void Store(const QStringList &files)
{
    GlobalModule::UserStore.SetValue(Key, files.mid(0, OpenFileRegistry::Capacity).join(u'\n'));
}
} // namespace

namespace OpenFileRegistry {

QStringList Files()
{
    return GlobalModule::UserStore.GetText(Key).split(u'\n', Qt::SkipEmptyParts);
}

void RegisterSavedFile(const QString &path)
{
    QStringList files = Files();
    files.removeAll(path);
    files.prepend(path);
    Store(files);
}

void CheckFile(const QString &path)
{
    QStringList files = Files();
    if (files.removeAll(path) > 0)
        Store(files);
}
} // namespace OpenFileRegistry
