#pragma once

#include <QMap>
#include <QString>

/// The user's own files under names that a run needs: its results folder can be his web site. They get other
/// names, which a question tells beforehand and the run log afterwards. A first run that cannot ask does not
/// begin.
class OwnFiles {
public:
    OwnFiles() = default;
    /// In the way of pages, and of what a theme and the logo bring along.
    OwnFiles(const QString &folder, const QStringList &pages, const QString &theme, const QString &logo);

    bool IsEmpty() const { return m_newNames.isEmpty(); }
    QString Question() const;
    /// Why a mission without results in the folder cannot begin unattended, and what to do.
    QString Advice() const;
    /// Answers with what to note; empty when there are none. Throws RunTimeError.
    QString Rename();

private:
    QString Finding() const;

    QString m_folder;
    QMap<QString, QString> m_newNames;
};
