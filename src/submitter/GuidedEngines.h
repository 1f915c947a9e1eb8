#pragma once

#include "keywords/SubmissionTexts.h"

#include <QList>

/// A site that takes submissions only by hand.
struct GuidedEngine {
    QString Name{};
    bool IsCustom = false; ///< one of the user's own
    QString SubmitAddress{}; ///< empty: the site has no page for it
    QString GuideAddress{};
    SubmissionTexts::Limit TitleLimit{};
    SubmissionTexts::Limit DescriptionLimit{};
};

/// What the user tells of an engine of their own.
struct CustomGuidedEngine {
    QString Name{};
    QString SubmissionURL{};
    QString HelpURL{};
    QString TitleLimit{};
    QString DescriptionLimit{};

    friend bool operator==(const CustomGuidedEngine &, const CustomGuidedEngine &) = default;
};

/// Each operation reads CustomEngine.cfg anew: other windows and programs change it too.
namespace GuidedEngines {
/// The built-in engines, then the user's own; each name once.
QList<GuidedEngine> LoadGuidedEngines();

CustomGuidedEngine ReadCustomEngine(const QString &name);
/// Why an engine cannot be kept under that name; empty when it can.
QString NameProblem(const QString &name);
/// Adds the engine, or replaces that of its name.
void UpdateCustomEngineConfig(const CustomGuidedEngine &engine);
void DeleteCustomEngine(const QString &name);
} // namespace GuidedEngines
