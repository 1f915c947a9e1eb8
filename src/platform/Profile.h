#pragma once

#include "platform/Localisation.h"

#include <QStringList>

#include <functional>

/// A settings file (INI) as it stood when it was read, for those who need many of its keys or must
/// change several at once. Whatever is no setting stays as it is.
class Profile {
public:
    /// A missing file is an empty one; one that cannot be read throws. Other makers' files have a code page.
    explicit Profile(const QString &path, int codePage = Localisation::Utf8);

    /// Reads the file, changes it and replaces it whole, all under its lock: other programs see all
    /// of the change or nothing. Throws when the file stays as it was.
    static void Change(const QString &path, const std::function<void(Profile &)> &change,
                       int codePage = Localisation::Utf8);
    /// Nobody but the user may read the file, which is made where it is missing. Whoever replaces it
    /// later leaves it so.
    static void KeepPrivate(const QString &path);

    QString Get(const QString &section, const QString &key, const QString &defaultText = {}) const;
    QStringList Sections() const;
    QStringList Keys(const QString &section) const;

    void Set(const QString &section, const QString &key, const QString &value);
    void RemoveKey(const QString &section, const QString &key);
    void RemoveSection(const QString &section);

private:
    /// The line behind the section's head, 0 without the section.
    qsizetype SectionStart(const QString &section) const;
    qsizetype SectionEnd(qsizetype start) const;
    /// -1 without the key.
    qsizetype KeyLine(const QString &section, const QString &key) const;
    void Save() const;

    QString m_path;
    int m_codePage;
    QString m_text;
    QStringList m_lines;
};
