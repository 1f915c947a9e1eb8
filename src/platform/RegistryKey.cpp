#include "platform/RegistryKey.h"

#include <QDir>
#include <QFileInfo>
#include <QSettings>
#include <QStandardPaths>

using namespace Qt::StringLiterals;

namespace {

QSettings Store()
{
    return QSettings(QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation)
                         + u"/Rankora/registry.ini"_s,
                     QSettings::IniFormat);
}

QString Folder(const QString &root, const QString &key)
{
    QString folder = root + u'/' + key;
    return folder.replace(u'\\', u'/');
}

/// Value names may hold separators; an empty one is the key's own value.
QString Entry(const QString &root, const QString &key, const QString &name)
{
    const QString entry = QString::fromLatin1(name.toUtf8().toPercentEncoding(" "));
    return Folder(root, key) + u'/' + (name.isEmpty() ? u"@"_s : entry);
}

} // namespace

namespace RegistryKey {

QString GetValue(const QString &root, const QString &key, const QString &name, const QString &defaultText)
{
    return Store().value(Entry(root, key, name), defaultText).toString();
}

bool SetValue(const QString &root, const QString &key, const QString &name, const QString &text)
{
    QSettings store = Store();
    store.setValue(Entry(root, key, name), text);
    store.sync();
    return store.status() == QSettings::NoError;
}

bool DeleteValue(const QString &root, const QString &key, const QString &name)
{
    QSettings store = Store();
    store.remove(Entry(root, key, name));
    store.sync();
    return store.status() == QSettings::NoError;
}

bool DeleteKeyTree(const QString &root, const QString &key)
{
    QSettings store = Store();
    const QFileInfo file(store.fileName());
    if (!file.exists())
        return true;
    store.remove(Folder(root, key));
    store.sync();
    if (store.allKeys().isEmpty() && QFile::remove(file.filePath()))
        QDir().rmdir(file.path());
    return store.status() == QSettings::NoError;
}

QStringList GetSubKeys(const QString &root, const QString &key)
{
    QSettings store = Store();
    store.beginGroup(Folder(root, key));
    return store.childGroups();
}

} // namespace RegistryKey
