#pragma once

#include <QStringList>

/// One row of a submitter mission: a page, and the engine to which it is submitted.
struct SubmitterPage {
    /// A path below the mission's domain, empty for the home page; with IsFullUrl the address
    /// of another site's page, without "http://".
    QString Page{};
    QString Engine{};
    bool Selected = false; ///< ticked: the next run submits it
    bool IsFullUrl = false;
    bool NotApplicable = false; ///< the engine takes home pages only

    /// The two flags as the number that a list keeps with its row.
    qint32 ItemData() const;
    void SetItemData(qint32 itemData);

    /// The row as mission files hold it.
    QString RowText() const;
    static SubmitterPage FromRowText(const QString &text);

    /// With its scheme the address is the key of everything that is remembered about the page.
    QString BuildPageUrl(const QString &domain, bool withScheme = true) const;
    /// 0: never, or not applicable.
    double LastSubmitted(const QString &domain) const;
    /// That date, "<None>" or "<N/A>".
    QString GetLastSubmittedText(const QString &domain) const;

    friend bool operator==(const SubmitterPage &, const SubmitterPage &) = default;
};

using SubmitterPages = QList<SubmitterPage>;

/// Each once, in the order of their first rows.
QStringList ListedEngines(const SubmitterPages &rows);
/// The same of the ticked rows.
QStringList SelectedEngines(const SubmitterPages &rows);
