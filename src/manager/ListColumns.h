#pragma once

#include <QString>

/// What the lists can tell of a file. The numbers name the fields of the cache and the stored
/// widths of the columns.
enum class ListField {
    FileName = 1,
    Domain = 2, ///< or the address that the link tool checks
    LastModified = 3,
    LastRun = 4,
    Title = 5,
    SearchEngine = 6,
    Keyword = 7,
    Type = 8,
    Kind = 9, ///< its number
    Scheduled = 10,
    Size = 11,
    Last = Size,
};

struct ListColumn {
    ListField Field;
    QString Caption;

    /// With its usual caption.
    static ListColumn Of(ListField field);
    /// By the user.
    bool IsSized() const;
    /// In twips; one for all columns of the field, in both lists.
    double Width() const;
    void SetWidth(double twips) const;
};

struct ListOrder {
    ListField By = ListField::FileName;
    bool Descending = false;
};

/// Empty for 0, and without a time for a date that has none.
QString ListDateText(double date);
/// Dates sort by the minute, as they are shown; none comes after all.
QString ListDateKey(double date);
