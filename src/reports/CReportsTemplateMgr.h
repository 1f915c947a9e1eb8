#pragma once

#include "reports/CReportsTemplateDOM.h"
#include "reports/CXmlDOMDocument.h"

#include <QMap>

class LanguageModule;

namespace GlobalModule {
/// The module that holds the standard report templates.
const LanguageModule &GetTemplateResourceLibrary();
} // namespace GlobalModule

/// Finds report templates, and looks after themes: whole sets of templates with their
/// style sheets and pictures. Standard themes ship in the template module and have a
/// number, custom ones are folders of the user's and have a name.
namespace CReportsTemplateMgr {

/// A standard template's number, or the path of a custom template file. Null, after a line
/// in the error log, for a template that is missing or cannot be used.
std::unique_ptr<CReportsTemplateDOMDocument> LoadTemplate(const QString &source);

QString CustomTemplatesPath();
/// A custom theme's files.
QString ThemeFolder(const QString &name);

// Copies for a new custom theme
void CopyStandardTheme(int themeId, const QString &newName);
void CopyCustomTheme(const QString &copyFrom, const QString &newName);

/// The files that a theme's templates need beside the reports, by name. `templateChoice` adds what only that
/// template needs.
QMap<QString, QByteArray> DependencyFiles(const QString &theme, const QString &templateChoice = {});
/// Puts them there.
void CopyDependencyFiles(const QString &folder, const QString &theme, const QString &templateChoice = {});

/// The list of the standard themes and their files.
std::unique_ptr<CXmlDOMDocument> TemplateXmlDOM();
} // namespace CReportsTemplateMgr
