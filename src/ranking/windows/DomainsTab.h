#pragma once

#include "ranking/windows/MissionTab.h"

class DomainBox;

/// The user's site, its competitors, and the title of the reports.
class DomainsTab : public MissionTab {
    Q_OBJECT
public:
    DomainsTab();

    void Load(const MissionDataType &mission) override;
    void Save(MissionDataType &mission) const override;

    QString Domains() const;
    /// Fills an empty title from the domains.
    void ProposeTitle();
    /// The title follows the domains until the user writes one.
    void FollowDomains();

    DomainBox *const cmbDomainName;

private:
    QLineEdit *MissionNameText;
    QString m_sTitleDomain; ///< the domains when the title last changed
};
