#pragma once

#include "submitter/GuidedSubmissions.h"

#include <QWidget>

class GuidedAssistantPage;
class GuidedSitesPage;
class GuidedUrlBox;
class Keywords;
class TabControl;
struct PageHead;

/// "B. Guided Submissions": the submissions that the user makes by hand, with the dates and
/// texts kept for each address and engine. These lie in the shared store, not in the mission.
class GuidedTab : public QWidget {
    Q_OBJECT
public:
    /// With the guided engines loaded, and no address yet.
    explicit GuidedTab(QWidget *parent = nullptr);

    /// Whenever the mission has got its domain, and before PopulateGuidedUrlList. `onlyDomain`:
    /// the domain box offers this domain and no other.
    void LoadStoredGuidedUrls(const QString &domain, bool onlyDomain);
    /// Offers the address, with its scheme, of a page that was added to the submission list.
    void AddGuidedUrl(const QString &url);
    /// Takes the addresses, with their schemes, of all rows of the submission list.
    void PopulateGuidedUrlList(const QStringList &pageUrls);

    // These two take what stands in the entry fields first.
    bool GuidedSubmissionDataChanged();
    void SaveGuidedSubmissionData();

    /// The note on too long a text is shown once in a mission's life.
    bool WarnedGuidedLimit() const;
    void SetWarnedGuidedLimit(bool warned);

    /// For the checks before a run; ShowAssistant turns to the page on which it stands.
    Keywords *KeywordsGuided() const;
    void ShowAssistant();

signals:
    /// Auto-Fill begins or has ended. Meanwhile the window must not close, and its tabs 1 and 2
    /// are out of reach.
    void Fetching(bool fetching);
    /// An entry was refused: the window turns to this tab, at once, so that it can be mended.
    void AttentionNeeded();

private:
    enum Page { Introduction = 1, ChooseSite = 2, Assistant = 3 };

    void StoreGuidedEntryFields();
    void ShowGuidedEntryFields();
    void FillGuidedSubmissionList();
    /// Keeps what was entered, and shows the values of the chosen address and engine.
    void Refresh();
    std::optional<PageHead> FetchHead(const QString &url);

    void cboGuidedURL_Click();
    void cboGuidedURL_LostFocus();
    void cmdAutoFill_Click();

    GuidedSubmissions m_submissions;
    // Whose values the entry fields show; an empty text for none.
    QString m_sGuidedUrl;
    QString m_engine;

    GuidedUrlBox *cboGuidedURL;
    TabControl *m_oGuidedSubTab;
    GuidedSitesPage *m_sites;
    GuidedAssistantPage *m_assistant;
};
