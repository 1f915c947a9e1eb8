/*
 * Cuts HTML into rows and cells by pattern, without a parser, and strips tags and "[Details]" from
 * the texts.
 */
#pragma once

#include <QList>
#include <QRegularExpression>
#include <QStringList>

/// The texts of a page's table rows, cell by cell.
inline QList<QStringList> TableRows(const QString &page)
{
    static const QRegularExpression cell(QStringLiteral("<t[dh][ >].*?</t[dh]>"),
                                         QRegularExpression::DotMatchesEverythingOption);
    static const QRegularExpression markup(QStringLiteral(R"(<[^>]*>|\[Details\])"));
    QList<QStringList> rows;
    // What precedes the first "<tr" becomes entry 0, mostly an empty list, so the page's rows
    // count from 1.
    for (const QString &row : page.split(QStringLiteral("<tr"))) {
        QStringList cells;
        for (const QRegularExpressionMatch &found : cell.globalMatch(row))
            cells << found.captured().remove(markup).simplified();
        rows << cells;
    }
    return rows;
}
