#pragma once

#include <QString>

struct CriticMission;

/// The list of the engine's top pages for a mission's keyword, which a ranking mission writes.
class TopPagesList {
public:
    explicit TopPagesList(const CriticMission &mission);

    /// How many matches a search for the list should scan.
    int MatchesToScan() const;
    /// An empty list would pass for an engine that knows no such pages.
    void RemoveIfEmpty() const;

    struct Decision {
        enum { Analyse, Search, Adjust, Cancel } Next;
        int Pages; ///< to compare with; the user may do with fewer, or none
    };
    /// Asks the user what to do about a list that is missing, short or old.
    Decision ValidateTopXXPages(bool justSearched) const;

private:
    int CountPages() const;
    Decision AskAboutMissingList() const;
    Decision AskAboutEmptyList() const;
    Decision AskAboutShortList(int count) const;
    Decision AskAboutAge(int pages) const;
    QString SkipCaption() const;

    QString m_engine;
    QString m_keyword;
    int m_wanted;
    QString m_path;
};
