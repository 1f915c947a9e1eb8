#pragma once

#include <QStringList>

#include <optional>

class CriticEngine;

/// The words that an analysis passes over: the user's own list, which holds for all engines,
/// else the engine's.
struct NoiseWords {
    /// As the user store has them.
    static NoiseWords Stored();
    void Store() const;

    QStringList For(const CriticEngine &engine) const;
    /// The words become the user's own list, unless they are the engine's.
    void Choose(const QStringList &words, const CriticEngine &engine);

    bool operator==(const NoiseWords &) const = default;

    std::optional<QStringList> Own;
};
