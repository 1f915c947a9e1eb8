#pragma once

#include "submitter/SubmitterPage.h"

#include <QStringList>

/// What the submitter's engine store says of its engines. An engine can be given by its name
/// or its pack name.
namespace modSubmitter {

/// Every engine that takes automated submissions, in the store's order.
QStringList Engines();

/// The maker's bulletin about the engine, or about "ALL", as HTML; failing that, the one for an
/// outcome ("Success", "Failure"). Empty when there is none for this version of the program.
QString AddEngineBulletin(const QString &engine, const QString &suffix = {});
/// Why this version of the program cannot submit to the engine; empty when it can.
QString GetEngineDisabledNotice(const QString &engine);

/// No engine asks for keywords, a title or a description.
bool HideKeywordTab();
/// No engine asks for the site's user name or password.
bool HideUsername();

// Of the engines of the ticked rows

/// CR LF, and each engine that needs extended data on a line of its own.
QString GetExtendedEngineList(const SubmitterPages &rows);
bool SelectedEnginesNeedExtendedData(const SubmitterPages &rows);
bool SitesNeedContactData(const SubmitterPages &rows);
/// Keywords, a title or a description.
bool SitesNeedSiteTexts(const SubmitterPages &rows);
bool SitesNeedKeywords(const SubmitterPages &rows);
QStringList SitesNeedingUserName(const SubmitterPages &rows);
/// What these sites mean by a user name, where their definitions say.
QStringList UserNameHints(const SubmitterPages &rows);

/// A category is what the engine is sent, "{@Alias}" and what the user sees; without the
/// marker it is both.
QString SplitAtAliasMarker(const QString &category, bool after);
} // namespace modSubmitter
