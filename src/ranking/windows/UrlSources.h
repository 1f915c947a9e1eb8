#pragma once

#include <QStringList>

class QWidget;

/// Where pages to verify and their unique texts come from when the user does not type them.
/// Both answer with nothing when the user cancels or has been told what went wrong.
namespace UrlSources {
/// Fetches the page into the folder and lets the user mark a phrase in it. Events run meanwhile;
/// it gives up when the owner is no longer seen.
QString MarkPhraseOfPage(QWidget *owner, const QString &url, const QString &folder);
/// The pages of a submitter mission that the user chooses: one that has run, for one of the domains.
QStringList PagesOfSubmitterMission(QWidget *owner, const QString &domains);
} // namespace UrlSources
