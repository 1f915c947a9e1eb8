#pragma once

#include <QString>

#include <optional>

/// What is sent to the engines that do not read a site's pages.
struct SiteTexts {
    QString Keywords; ///< one a line
    QString WebSiteTitle;
    QString Description;

    /// What the page builder and the ranking missions last used for the domain.
    static SiteTexts LastUsed(const QString &domain);
};

/// The checks of such texts before a run. One object checks all texts of a mission, so that
/// the user is warned of each separator once.
class SiteTextsCheck {
public:
    enum class Field { Keywords, Title, Description };
    struct Finding {
        Field Where;
        QString Message{}; ///< empty: the user was asked, and wants to correct it
    };

    /// Those of the Keywords tab. `engines` says who needs them.
    std::optional<Finding> Automated(const SiteTexts &texts, const QString &engines);
    /// Those of the submission assistant, which may lack keywords.
    std::optional<Finding> Guided(const SiteTexts &texts);

private:
    std::optional<Finding> CheckLines(const QString &keywords);
    bool WantsToCorrectSeparators(const QString &line);
    std::optional<Finding> CheckRest(const SiteTexts &texts, const QString &prefix) const;

    int m_keywordCount = 0;
    bool m_warnedOfCommas = false;
    bool m_warnedOfSemicolons = false;
};
