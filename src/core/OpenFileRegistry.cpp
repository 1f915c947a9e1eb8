#include "core/OpenFileRegistry.h"

#include "core/GlobalModule.h"
#include "platform/FailSafe.h"

using namespace Qt::StringLiterals;

namespace {
const QString Key = u"RecentFiles"_s;

/// What cannot be stored now is stored when the program ends.
void ChangeFiles(const std::function<void(QStringList &)> &change)
{
    FailSafe::Quietly([&change] {
        GlobalModule::UserStore.Change([&change] {
            QStringList files = OpenFileRegistry::AllFiles();
            change(files);
            GlobalModule::UserStore.SetValue(Key, files.mid(0, 200).join(u'\n'));
        });
    });
}
} // namespace

namespace OpenFileRegistry {

QStringList Files()
{
    return AllFiles().mid(0, 10);
}

QStringList AllFiles()
{
    return GlobalModule::UserStore.GetText(Key).split(u'\n', Qt::SkipEmptyParts);
}

void RegisterSavedFile(const QString &path)
{
    ChangeFiles([&path](QStringList &files) {
        files.removeAll(path);
        files.prepend(path);
    });
}

void CheckFile(const QString &path)
{
    if (AllFiles().contains(path))
        ChangeFiles([&path](QStringList &files) { files.removeAll(path); });
}
} // namespace OpenFileRegistry
