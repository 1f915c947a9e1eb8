#pragma once

#include <QByteArray>
#include <QHash>
#include <QString>

/// A language's texts, or the report templates: a module file of named entries.
class LanguageModule {
public:
    LanguageModule() = default;
    ~LanguageModule();
    Q_DISABLE_COPY_MOVE(LanguageModule)

    /// Without a folder it is looked for in the program folder, then among the shipped
    /// data. False, and no change, when there is no such module.
    bool LoadResourceDll(const QString &fileName, const QString &folder = {});
    int Lcid() const;
    QString GetText(int number, const QString &defaultText) const;
    QString GetResourceText(int id, const QString &typeName) const;
    QByteArray GetResourceData(int id, const QString &typeName) const;

private:
    bool Load(const QString &path);
    void Unload();

    QString m_file;
    QString m_root; ///< where its entries are mapped
    QHash<int, QString> m_strings;
};

namespace ResourceLib {
LanguageModule &Language();
QString GetText(int number, const QString &defaultText);
} // namespace ResourceLib
