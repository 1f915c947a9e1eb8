#pragma once

#include <QMap>
#include <QString>

/// The user's own files under names that a run needs: its results folder can be his web site. They get other
/// names, which a question tells beforehand and the run log afterwards.
class OwnFiles {
public:
    OwnFiles() = default;
    /// In the way of pages, and of what a theme and the logo bring along.
    OwnFiles(const QString &folder, const QStringList &pages, const QString &theme, const QString &logo);

    bool IsEmpty() const { return m_newNames.isEmpty(); }
    QString Question() const;
    /// Answers with what to note; empty when there are none. Throws RunTimeError.
    QString Rename();

private:
    QString m_folder;
    QMap<QString, QString> m_newNames;
};
