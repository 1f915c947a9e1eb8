#pragma once

#include "manager/windows/FolderPane.h"
#include "manager/windows/OfferedTool.h"

/// The web pages of a folder, and the ways to the folders around it.
class WebPagesPane : public FolderPane {
    Q_OBJECT
public:
    explicit WebPagesPane(const OfferedTools &tools);

    int Found() const { return int(Listing().Files.size()); }

private:
    QStringList Patterns() const override;
    void Populate() override { Refresh(); }
    Rows RowsIn(ListOrder order) const override;
    bool UpdateCommands() override;
    void OpenCurrentRow() override;

    bool HasParent() const;
    void mnuWebPagePopupBrowse_Click();
    void mnuWebPagePopupOpen_Click();
    void mnuWebPagePopupOpenWith_Click();
};
