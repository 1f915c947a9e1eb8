#pragma once

#include <QList>
#include <QString>

/// Puts the new places of files and folders into texts that name them: settings, lists, command
/// lines. It goes through a text once, so that nothing is rewritten twice, and leaves alone what
/// is only a part of a longer name. Letter case counts only where two names differ in nothing else.
class PathRewriter {
public:
    void AddFile(const QString &oldName, const QString &newName) { Add({oldName, newName, false}); }
    /// With all that lies below it.
    void AddFolder(const QString &oldFolder, const QString &newFolder) { Add({oldFolder, newFolder, true}); }

    QString Rewrite(const QString &text) const;

private:
    struct Move {
        QString From;
        QString To;
        bool IsFolder;
    };
    void Add(const Move &move);
    const Move *MoveAt(QStringView rest) const;

    QList<Move> m_moves; ///< the longest first
};
