#pragma once

#include <QStringList>

#include <optional>

/// Finds a keyword in the source of a page, also where it is written with character references.
/// Scripts do not count, nor what stands in an image's tag before its alternate text.
class PageSearch {
public:
    /// A keyword in double quotes is found as a phrase of whole words, any other word by word.
    PageSearch(const QString &page, const QString &keyword, bool caseSensitive, bool partialMatch);

    struct Match {
        qsizetype Start;
        qsizetype Length;
        qsizetype End() const { return Start + Length; }
    };
    /// The first one from that position on.
    std::optional<Match> Next(qsizetype from) const;

private:
    struct Region {
        qsizetype First;
        qsizetype Last;
    };
    using Regions = QList<Region>;
    using Forms = QStringList; ///< of one word, the plain one first

    Regions RegionsBetween(QStringView opening, QStringView closing) const;
    static bool Holds(const Regions &regions, qsizetype position);
    std::optional<Match> FormAt(qsizetype position, const Forms &word) const;
    std::optional<Match> WordAt(qsizetype position) const;
    std::optional<Match> PhraseAt(qsizetype position) const;
    bool IsWholeWord(const Match &match) const;

    QString m_page;
    QString m_comparablePage;
    QList<Forms> m_words;
    bool m_exactPhrase;
    bool m_partialMatch;
    Regions m_scripts;
    Regions m_images;
    Regions m_links;
};
