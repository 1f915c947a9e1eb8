#pragma once

#include <QMap>
#include <QSet>
#include <QString>
#include <QVariant>

#include <functional>
#include <optional>

/// A file of named values that keep their kind: 16-bit numbers (qint16), 32-bit ones
/// (int), Booleans, texts, DateValue and doubles. Keys compare without regard to case.
class KeyedDataFile {
public:
    /// False, and an empty object, for a missing or unreadable file. The object
    /// remembers path and pass phrase.
    bool Load(const QString &path, const QString &passPhrase = {});
    /// Replaces the file when the new one is complete. Without a path: reads its own file anew, under its
    /// lock, and adds only what this object has changed. Throws RunTimeError when it cannot be written.
    void Save(const QString &path = {}, const QString &passPhrase = {});
    /// For values that follow from the stored one: `change` sees the file as it is now, and no other
    /// program saves before the result is written. An object without a file only changes.
    void Change(const std::function<void()> &change);

    QVariant GetValue(const QString &key, const QVariant &defaultValue = {}) const;
    /// The value as text, the form in which engine definitions are read.
    QString GetText(const QString &key, const QString &defaultText = {}) const;
    bool HasValue(const QString &key) const;
    void SetValue(const QString &key, const QVariant &value, bool saveNow = false);
    void DeleteValue(const QString &key);
    void Clear();

    QStringList Keys() const;
    int Count() const { return int(m_values.size()); }
    bool IsEmpty() const { return m_values.isEmpty(); }
    /// Whether values changed since the last load or save.
    bool Changed() const { return !m_changed.isEmpty(); }
    QString FileName() const { return m_path; }

private:
    struct Value {
        QString Key; ///< as first spelled
        QVariant Content;
    };

    using Values = QMap<QString, Value>; ///< by the upper-case key

    static std::optional<Values> Read(const QString &path, const QString &passPhrase);
    /// Takes over what the file holds, except for this object's own changes.
    void Merge(Values stored);
    void Write(const QString &path, const QString &passPhrase);

    Values m_values;
    QSet<QString> m_changed; ///< upper-case keys of what was set or deleted
    QString m_path;
    QString m_passPhrase;
    bool m_changing = false; ///< `Change` will write what is saved meanwhile
};
