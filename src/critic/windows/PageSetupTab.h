#pragma once

#include "critic/windows/CriticTab.h"

class DomainBox;

/// Which page is analysed, and of which site.
class PageSetupTab : public CriticTab {
    Q_OBJECT
public:
    PageSetupTab();

    void Load(const CriticMission &mission) override;
    void Save(CriticMission &mission) const override;
    /// Takes the scheme off the domain, and makes an address of a bare page name.
    void FormatPagename();

    DomainBox *const ComboDomainName;
    QLineEdit *const TextPage;
    QCheckBox *const ChkAddtoUploadMgr;

signals:
    /// The page box does not hold it yet.
    void FileChosen(const QString &path);

private:
    QString Site() const;
    void TidyDomain();
    void ProposePage();
    void UpdateUploadBox();
    void CmdSelectfile_Click();
};
