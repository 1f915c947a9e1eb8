#pragma once

#include "core/windows/MainFormHost.h"

#include <QList>

class MissionToolWindow;
struct QMetaObject;

/// A kind of mission with its files and its window. Chooser, sidebar, file dialogs and the
/// mission loop all go by the table of them.
struct MissionKind {
    MissionType Type;
    QString Name; ///< also the key of its picture
    QString Extension;
    QString Filter;
    QString Description;
    const QMetaObject *WindowClass;
    /// Hidden, and ready for OpenMission.
    MissionToolWindow *(*MakeWindow)();
    bool RunsUnattended = true;
};

namespace MissionKinds {
const QList<MissionKind> &All();
const MissionKind &Of(MissionType type);
/// Null for a file of no known kind.
const MissionKind *OfFile(const QString &path);
/// Null for a window that holds no mission.
const MissionKind *OfWindow(const QWidget *window);
/// For a file dialog: each kind, then all files.
QString Filter();
} // namespace MissionKinds
