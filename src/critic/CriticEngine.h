#pragma once

#include <QStringList>

/// What the definitions and the knowledge stores say of an engine. An empty name is no engine.
class CriticEngine {
public:
    explicit CriticEngine(const QString &name = {})
        : m_name(name.trimmed())
    {
    }

    const QString &Name() const { return m_name; }
    /// A directory or a paid listing, where a page's content does not count.
    bool CheckForEngineCatalog() const;
    bool HasTopPages() const;
    /// Why the engine cannot be used, as plain text; empty when it can.
    QString DisabledNotice() const;

    bool MatchesPartially() const { return Says(u"EnablePartialMatching"); }
    bool MatchesPhrases() const { return Says(u"EnableQuotesMatching"); }
    bool MatchesCase() const { return Says(u"EnableCaseSensitive"); }
    QStringList NoiseWords() const;
    /// A bit for each area of a page that the engine does not read.
    int IgnoredAreas() const;

    bool CountsLinks() const;
    /// It counts for the engines that do not.
    static CriticEngine ForLinkPop();

private:
    bool Says(QStringView field) const;
    QString Key(QStringView item) const;

    QString m_name;
};
