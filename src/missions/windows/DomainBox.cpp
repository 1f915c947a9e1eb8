#include "missions/windows/DomainBox.h"

#include "controls/TabControl.h"
#include "missions/windows/frmManageDomains.h"

#include <QPointer>

DomainBox::DomainBox(bool sorted, QWidget *parent)
    : ComboBox(parent)
{
    SetSorted(sorted);
    FILLDOMAINLIST();
}

void DomainBox::FILLDOMAINLIST()
{
    SetItems(MissionModule::UserDomains());
}

void DomainBox::MANAGEDOMAINS()
{
    const QPointer<DomainBox> box(this);
    const QString chosen = frmManageDomains::Edit(Text(), this);
    if (!box)
        return;
    FILLDOMAINLIST();
    if (!chosen.isEmpty())
        SetText(chosen);
}

bool DomainBox::ValidateDomainEntry(TabControl *tabs, MissionModule::Entry kind)
{
    const MissionModule::DomainEntry entry = MissionModule::ValidateDomainEntry(Text(), kind);
    if (!entry.Text.isEmpty())
        SetText(entry.Text);
    if (entry.Valid) {
        FILLDOMAINLIST();
    } else {
        tabs->SelectTab(1);
        setFocus();
    }
    return entry.Valid;
}
