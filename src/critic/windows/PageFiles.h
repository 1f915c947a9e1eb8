#pragma once

#include "missions/MissionChecks.h"

class QWidget;

/// The setting that remembers where pages are edited.
inline constexpr QStringView LastEditFolder = u"LastEditPagePath";

// What the critic's window and its dialogs share.

/// The web page that the user picks, empty after a cancel. The dialog opens at `current` if that
/// is a file, else in the folder that the setting of this key remembers.
QString SELECTAFILE(QWidget *owner, const QString &title, QStringView folderKey, const QString &current = {});
/// The same for a page to analyse; empty too when it is missing or too large.
QString DOCHOOSE(QWidget *owner, QStringView folderKey, const QString &current = {});
/// Where the page of the file `current` is to be saved, empty after a cancel. Never among the
/// downloaded pages, which runs replace and remove.
QString ChooseSaveFile(QWidget *owner, const QString &current);
/// Nothing is shown when the user knows already.
void Tell(const MissionChecks::Refusal &refusal);
