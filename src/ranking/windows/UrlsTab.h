#pragma once

#include "ranking/windows/MissionTab.h"

#include <QHash>

#include <functional>

class QLabel;
class QListWidget;
class QPushButton;

/// The pages whose presence in the engines is verified, each with its unique text.
class UrlsTab : public MissionTab {
    Q_OBJECT
public:
    /// The functions answer for the other tabs, as these stand now.
    UrlsTab(std::function<QString()> domains, std::function<QString()> resultsFolder);

    void Load(const MissionDataType &mission) override;
    void Save(MissionDataType &mission) const override;

    void SelectUrl(int row);

signals:
    /// The user has been told to enter a domain first.
    void DomainRequired();

private:
    void BuildPage();
    QString SelectedUrl() const;
    /// -1 when it is not listed, in any letter case.
    int RowOf(const QString &url) const;
    void UpdateControls();
    void DisplayUniqueText();

    void txtURL_Change();
    void txtUniqueText_Change();
    void cmdAdd_Click();
    void cmdRemove_Click();
    void cmdRemoveAll_Click();
    void cmdSelectText_Click();
    void cmdLoadURLsFromSubmitter_Click();

    std::function<QString()> m_domains;
    std::function<QString()> m_resultsFolder;
    QHash<QString, QString> m_URLUniqueTexts; ///< of removed pages too, which may come back
    bool m_fetchingPage = false;

    QLineEdit *txtURL;
    QPushButton *cmdAdd;
    QListWidget *lstURLs;
    QPushButton *cmdRemove;
    QPushButton *cmdRemoveAll;
    QPushButton *cmdLoadURLsFromSubmitter;
    QLabel *lblURL2;
    QLineEdit *txtUniqueText;
    QPushButton *cmdSelectText;
    QCheckBox *SearchURLCheck;
};
