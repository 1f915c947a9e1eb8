#include "analysis/CriticArea.h"

using namespace Qt::StringLiterals;
using namespace CriticArea;

namespace {
struct Row {
    int Type = 0;
    QStringView Name;
    int Rank = 0;
    int TotalsRank = 0;
};
constexpr Row Rows[] = {
    {Title, u"Title", 1, 12},
    {MetaKeywords, u"Meta Keywords", 2, 10},
    {MetaDescription, u"Meta Description", 3, 11},
    {Heading, u"Heading", 4, 18},
    {LinkText, u"Link Text", 5, 13},
    {Url, u"Url", 6, 14},
    {Alt, u"Alt", 7, 15},
    {Comment, u"Comment", 8, 16},
    {BodyText, u"Body Text", 9, 0},
    {InputHidden, u"Input Hidden", 0, 17},
    {Head, u"Head"},
    {Body, u"Body"},
    {Keyword, u"Keyword"},
    {Keywords, u"Keywords"},
};

Row RowOf(int type)
{
    for (const Row &row : Rows) {
        if (row.Type == (type & ~Totals))
            return row;
    }
    return {};
}
} // namespace

QString CriticArea::Name(int type)
{
    const QString name = RowOf(type).Name.toString();
    return type & Totals ? name + u" PROM TOTALS"_s : name;
}

int CriticArea::Rank(int type)
{
    return type & Totals ? RowOf(type).TotalsRank : RowOf(type).Rank;
}
