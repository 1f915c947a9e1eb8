#pragma once

#include <QString>

/// What makes a report fit to be opened far from its results folder. A local file is one that
/// the page names without a "/".
namespace MailedPage {
/// The page's first style sheet, if it is a local one.
void InlineStyleSheet(QString &page, const QString &resultsFolder);
void RemoveOptionalSections(QString &page);
/// The program's name and what leads to its maker, for a mission that has come to hide them after its run.
void RemoveProgramMention(QString &page);
/// Pictures and backgrounds.
void RemoveLocalImages(QString &page);
bool HasLocalImages(const QString &page);
void InsertCustomerLogo(QString &page, const QString &imageSource, const QString &companyName);
} // namespace MailedPage
