#pragma once

#include "controls/ComboBox.h"
#include "missions/UserDomains.h"

class TabControl;

/// The box in which a mission names its domain. From the start it offers the user's domains.
class DomainBox : public ComboBox {
    Q_OBJECT
public:
    explicit DomainBox(bool sorted = false, QWidget *parent = nullptr);

    /// Offers the user's domains as they are now; the text stays.
    void FILLDOMAINLIST();
    /// For "Manage Domains...": the user edits the list, and the domain chosen there becomes the text.
    void MANAGEDOMAINS();
    /// Checks the text and puts it into its clean form. When it is refused the user, who has
    /// been told why, is taken to the box, which stands on the first of the tabs.
    bool ValidateDomainEntry(TabControl *tabs, MissionModule::Entry kind = MissionModule::Entry::OneSite);
};
