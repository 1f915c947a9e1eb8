#pragma once

#include <QMap>
#include <QString>
#include <QVariant>

/// A file of named values that keep their kind: 16-bit numbers (qint16), 32-bit ones
/// (int), Booleans, texts, DateValue and doubles. Keys compare without regard to case.
class KeyedDataFile {
public:
    /// False, and an empty object, for a missing or unreadable file. The object
    /// remembers path and pass phrase.
    bool Load(const QString &path, const QString &passPhrase = {});
    /// Replaces the file when the new one is complete. Without a path: its own file.
    /// Throws RunTimeError when it cannot be written.
    void Save(const QString &path = {}, const QString &passPhrase = {});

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
    bool Changed() const { return m_changed; }
    QString FileName() const { return m_path; }

private:
    struct Value {
        QString Key; ///< as first spelled
        QVariant Content;
    };

    QMap<QString, Value> m_values; ///< by the upper-case key
    QString m_path;
    QString m_passPhrase;
    bool m_changed = false;
};
