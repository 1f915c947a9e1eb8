#include "manager/WebPages.h"

#include "manager/ListSorting.h"

#include <QLocale>

using namespace Qt::StringLiterals;

namespace {
QString CompareString(const FolderListing::File &page, ListField field)
{
    if (field == ListField::FileName)
        return page.Name;
    return QString::number(field == ListField::Size ? page.Size : page.Written / 60).rightJustified(20, u'0');
}

QString SizeText(qint64 bytes)
{
    QLocale grouping;
    grouping.setNumberOptions(QLocale::DefaultNumberOptions);
    return grouping.toString(qMax(bytes / 1024, qint64(1))) + u" KB  "_s;
}
} // namespace

QList<ListColumn> WebPages::Columns()
{
    using enum ListField;
    return {ListColumn::Of(FileName), ListColumn::Of(Size), ListColumn::Of(LastModified)};
}

QList<QStringList> WebPages::Rows(const FolderListing &listing, ListOrder order)
{
    QList<const FolderListing::File *> pages;
    for (const FolderListing::File &page : listing.Files)
        pages.append(&page);
    QList<QStringList> rows;
    for (const FolderListing::File *page : Sorted(pages, order, CompareString))
        rows.append({page->Name, SizeText(page->Size), ListDateText(page->LastWrite())});
    return rows;
}
