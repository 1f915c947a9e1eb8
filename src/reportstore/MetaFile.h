#pragma once

#include <QStringList>

/// The lines of an export's meta file, decoded by the character set that it names.
class MetaFile {
public:
    explicit MetaFile(const QString &path);

    const QStringList &Lines() const { return m_lines; }
    /// The fields behind the key in the first line that has it; none without such a line.
    QStringList Values(QStringView key) const;
    QString Value(QStringView key) const { return Values(key).value(0).trimmed(); }
    bool LacksLineEnd() const { return m_lacksLineEnd; }

private:
    void Decode(const QByteArray &bytes, int codePage);

    QStringList m_lines;
    bool m_lacksLineEnd = false;
};
