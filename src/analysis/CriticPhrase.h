#pragma once

#include <QStringList>

/// The keyword phrase of an analysis, as it is looked for.
struct CriticPhrase {
    CriticPhrase() = default;
    /// A double quote at the start asks for the exact phrase, which knows no partial matches.
    CriticPhrase(const QString &keywords, bool caseSensitive, bool partialMatch);

    enum Presence { Missing, Apart, Together };
    /// Whether a text has all words of the phrase, and has them together, in whatever order.
    Presence PresenceIn(QStringView words) const;

    QString Text; ///< without quotes; in capitals unless the case counts
    QStringList Words; ///< none is empty
    int WordCount = 0; ///< as texts are counted
    bool Exact = false;
    bool CaseSensitive = false;
    bool PartialMatch = false;
};
