#pragma once

#include "submitter/windows/SubmitterTab.h"

struct PageHead;
class QPushButton;

/// "4. Keywords": title, description and keywords for the engines that do not read the pages.
class SubmitterKeywordsTab : public SubmitterTab {
    Q_OBJECT
public:
    SubmitterKeywordsTab();

    Keywords *const KeywordsTabbed;

    void SetDomain(const QString &domain) { m_domain = domain; }

    void Load(const SubmitterMission &mission) override;
    void Save(SubmitterMission &mission) const override;
    void Enter(const SubmitterPages &rows) override;

signals:
    /// Auto-Fill begins to wait for the home page, or has ended.
    void Fetching(bool fetching);

private:
    void Show(const SiteTexts &texts);
    bool ConfirmAutoFill() const;
    std::optional<PageHead> FetchHomePage();
    void cmdFillFromWebPage_Click();

    QString m_domain;
    bool m_defaultKeywordsSet = false;

    QLabel *lblInfoAboutDumbEngines;
    QPushButton *cmdFillFromWebPage;
};
