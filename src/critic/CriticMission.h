#pragma once

#include "missions/MissionSeal.h"

#include <QStringList>

#include <optional>

/// What the page critic analyses, and how; a .cmis file holds one.
struct CriticMission {
    /// With the domain that was used last.
    static CriticMission New();
    /// Nothing when the file is missing or damaged.
    static std::optional<CriticMission> Read(const QString &path);
    /// Throws RunTimeError when it cannot be written.
    void Write(const QString &path) const;

    /// How many of the engine's top pages a run compares with.
    int TopPagesWanted() const { return CompareToTopXX ? TopXXCount : 0; }
    /// The listed pages that a run compares with.
    QStringList PagesToCompare() const { return CompareToList ? ComparisonPages : QStringList(); }

    bool operator==(const CriticMission &) const = default;

    QString MissionName{};
    QString DomainName{};
    QString PageName{}; ///< an address or a file
    bool AddtoUploadMgr = false;

    QString Keywords{}; ///< to choose from, parted by ", "
    int KeywordIndex = 0;
    QString SelectedKeyword{}; ///< in double quotes: an exact phrase
    bool PartialMatches = false;
    bool CaseSensitive = false;

    QString SearchEngine{};
    int EngineType = 0;
    int EngineImportance = 0;
    int EngineGeo = 1;
    QString EngineRegion{};

    bool CompareToEngineStats = false;
    bool CompareToTopXX = false;
    int TopXXCount = 0;
    bool ExcludeChanged = false;
    bool ScanTopXX = false;
    bool HideTopXXStatistics = false;
    bool CompareToList = false;
    QStringList ComparisonPages{};
    bool HideComparisonStatistics = false;

    bool SummarizeAnalysis = false;
    bool CheckLinkPop = false;
    bool IgnoreNoiseWords = false;
    bool IgnoreSmallWords = false;
    QString NoiseWordSize = QStringLiteral("2"); ///< as typed
    int DontAnalyzeAreas = 0; ///< a bit for each area left out; 0: as recommended for the engine
    QString TemplateTheme{};

    QString EditPageName{}; ///< the file in the editor
    bool ViewComparePage = false;

    // What earlier runs have left
    QString ResultsPath{};
    QString InfoPageName{}; ///< the analysed file; for an address its downloaded copy
    int InfoSearchPosition = 0;
    int InfoActionChoice = 1;
    bool DontAskCaseSensitive = false;
    bool QuotesQuestion = false;

    MissionTrust Trust = MissionTrust::Own; ///< files have a seal for it
};
