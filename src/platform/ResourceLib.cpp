#include "platform/ResourceLib.h"

#include "platform/AppInfo.h"
#include "platform/CommonProcs.h"

#include <QFile>
#include <QResource>

#include <atomic>

using namespace Qt::StringLiterals;

namespace {

QByteArray ReadEntry(const QString &root, const QString &name)
{
    if (root.isEmpty())
        return {};
    QFile entry(u':' + root + u'/' + name);
    return entry.open(QIODevice::ReadOnly) ? entry.readAll() : QByteArray();
}

QHash<int, QString> ReadStrings(const QString &root)
{
    QHash<int, QString> strings;
    for (const QString &line : QString::fromUtf8(ReadEntry(root, u"strings"_s)).split(u'\n')) {
        const qsizetype tab = line.indexOf(u'\t');
        if (tab > 0)
            strings.insert(line.left(tab).toInt(), line.mid(tab + 1).remove(u'\r'));
    }
    return strings;
}

} // namespace

LanguageModule::~LanguageModule()
{
    Unload();
}

void LanguageModule::Unload()
{
    if (!m_root.isEmpty())
        QResource::unregisterResource(m_file, m_root);
}

bool LanguageModule::LoadResourceDll(const QString &fileName, const QString &folder)
{
    if (!folder.isEmpty())
        return Load(CommonProcs::PathJoin(folder, fileName));
    return Load(AppInfo::InProgramFolder(fileName))
        || Load(CommonProcs::PathJoin(AppInfo::ShippedDataFolder(), fileName));
}

bool LanguageModule::Load(const QString &path)
{
    const QString file = CommonProcs::NormalizePath(path);
    static std::atomic<int> modules = 0;
    const QString root = u"/languageModules/%1"_s.arg(++modules);
    if (!QResource::registerResource(file, root))
        return false;
    Unload();
    m_file = file;
    m_root = root;
    m_strings = ReadStrings(root);
    return true;
}

int LanguageModule::Lcid() const
{
    const QString name = CommonProcs::GetFileName(m_file);
    const int digits = CommonProcs::FindFirstOf(name, u"0123456789"_s);
    const int number = digits > 0 ? name.mid(digits - 1).section(u'.', 0, 0).toInt() : 0;
    return number > 0 ? number : 1033;
}

QString LanguageModule::GetText(int number, const QString &defaultText) const
{
    return m_strings.value(number, defaultText);
}

QString LanguageModule::GetResourceText(int id, const QString &typeName) const
{
    return QString::fromUtf8(GetResourceData(id, typeName));
}

QByteArray LanguageModule::GetResourceData(int id, const QString &typeName) const
{
    return ReadEntry(m_root, u"%1/%2"_s.arg(typeName).arg(id));
}

LanguageModule &ResourceLib::Language()
{
    // Never destroyed: Qt's list of resources may be gone by then.
    static LanguageModule &language = *new LanguageModule;
    return language;
}

QString ResourceLib::GetText(int number, const QString &defaultText)
{
    return Language().GetText(number, defaultText);
}
