#pragma once

#include "missions/MissionSeal.h"

#include <QStringList>

#include <optional>

/// What the page builder makes a page of; a .gmis file holds one.
struct PageMission {
    /// With the domain that was used last and the default template.
    static PageMission New();
    /// Nothing when the file is missing or damaged.
    static std::optional<PageMission> Read(const QString &path);
    /// Throws RunTimeError when it cannot be written.
    void Write(const QString &path) const;

    QString PagePath() const;
    /// Whether a file is there.
    bool IsBuilt() const;
    /// The primary keyword first.
    QStringList KeywordList() const;

    bool operator==(const PageMission &) const = default;

    QString DomainName{};
    QString SearchEngine{};
    QString OutputDirectory{};
    QString PageName{}; ///< without a folder
    QString DefaultTemplate{};
    QString Keywords{}; ///< parted by ", "
    QString PageTitle{};
    QString MetaDescription{};
    QString BodyText{};
    QString ImageName{}; ///< as the page refers to it
    bool AddToKeywordList = false;
    bool AddToUploadManager = false;
    bool AnalyzePage = false; ///< for the page critic

    MissionTrust Trust = MissionTrust::Own; ///< files have a seal for it
};
