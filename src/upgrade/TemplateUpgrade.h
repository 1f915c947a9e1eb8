#pragma once

#include <QString>

/// The earlier version's report header and footer, with their macros in braces, as a custom theme.
namespace TemplateUpgrade {
/// Does nothing for a user who had neither. The theme is not chosen.
void UpgradeReportTemplates();
QString UpgradeTemplateMacros(QString text);
} // namespace TemplateUpgrade
