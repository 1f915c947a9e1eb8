#pragma once

#include "core/windows/MainFormHost.h"

#include <QList>

class MissionCommandWindow;
struct QMetaObject;

/// Something that the user can begin: a kind of mission with its files and its window, or a tool
/// or service that has neither. Chooser, sidebar, file dialogs and the mission loop all go by the
/// table of them.
struct MissionKind {
    MissionType Type;
    QString Name; ///< also the key of its picture
    QString Purpose = {}; ///< in two or three words, below a name that may not tell
    QString Description;
    /// What New does. The window to bring to the front, if there is one. Null: MakeWindow does it.
    QWidget *(*Begin)(QWidget *frame) = nullptr;
    /// Of its child windows; null when it has none.
    const QMetaObject *WindowClass = nullptr;

    // Only for kinds with files
    QString Extension = {};
    QString Filter = {};
    /// Hidden, and ready for OpenMission.
    MissionCommandWindow *(*MakeWindow)() = nullptr;
    bool RunsUnattended = false;
    /// Hands a web page of the mission manager to a new window.
    void (*OpenPage)(const QString &path) = nullptr;

    bool HasFiles() const { return !Extension.isEmpty(); }
};

template <class Window> MissionCommandWindow *MakeMissionWindow()
{
    return new Window;
}

namespace MissionKinds {
/// Of the hosted tools only those that are installed.
const QList<MissionKind> &All();
QList<MissionKind> WithFiles();
/// What the meta-tag tool's entry leads to.
const QList<MissionKind> &MetaTagTools();
const MissionKind &Of(MissionType type);
/// Null for a file of no known kind.
const MissionKind *OfFile(const QString &path);
/// Null for a window of no kind.
const MissionKind *OfWindow(const QWidget *window);
/// For a file dialog: each kind, then all files.
QString Filter();
} // namespace MissionKinds
