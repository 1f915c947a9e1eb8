#include "engines/PageContent.h"

#include "engines/CEngineConfig.h"
#include "engines/EngineClass.h"
#include "engines/EngineText.h"
#include "engines/RuleLines.h"
#include "platform/CommonProcs.h"
#include "platform/TextFunctions.h"

#include <array>

using namespace Qt::StringLiterals;

namespace {

constexpr int MaximumColumns = 8;
enum Column { Title = 0, Address = 1, Description = 3 };
using Row = std::array<QString, MaximumColumns>;

/// The number of results that the page's script names; 0 without one.
int ResultCount(const QString &text, const QString &countMarker)
{
    const qsizetype marker = text.indexOf(countMarker);
    const qsizetype begin = marker < 0 ? -1 : text.indexOf(u'=', marker);
    const qsizetype end = begin < 0 ? -1 : text.indexOf(u';', begin);
    return end < 0 ? 0 : TextFunctions::LeadingInt(QStringView(text).mid(begin + 1, end - begin - 1));
}

void ReadColumn(const QString &text, const QString &arrayStart, int column, std::vector<Row> &rows,
                size_t firstRow)
{
    const QString block =
        MissionModule::SetJavaArrayDelimiters(MissionModule::ParseBlock(text, arrayStart, u")"_s, true));
    size_t row = firstRow;
    for (QString item : CommonProcs::Tokens(block, u"\" , \""_s, u"\""_s)) {
        if (row == rows.size())
            return;
        item = TextFunctions::Trim(item);
        if (item.endsWith(u')'))
            item.chop(1);
        if (item.startsWith(u'"'))
            item.remove(0, 1);
        if (item.endsWith(u'"'))
            item.chop(1);
        rows[row++][column] = item;
    }
}

QString Table(const std::vector<Row> &rows)
{
    QString table = u"<HTML><BODY><TABLE BORDER=0 WIDTH=70%>\r\n"_s;
    if (rows.empty())
        table += "<!--  No Results returned  --> ;\r\n"_L1;
    for (const Row &row : rows) {
        const QString link = "<A HREF=\""_L1 + row[Address] + "\">"_L1;
        table += "<TR><TD><B>"_L1 + link + row[Title] + "</A></B></TD></TR>\r\n"_L1;
        table += "<TR><TD><FONT SIZE='-1'>"_L1 + row[Description] + "</FONT></TD></TR>\r\n"_L1;
        table += "<TR><TD>"_L1 + link + row[Address] + "</A><BR><BR></TD></TR>\r\n"_L1;
    }
    return table + "</TABLE></BODY></HTML>\r\n"_L1;
}

} // namespace

namespace MissionModule {

QString PARSEJAVAARRAYS(const QString &text, const EngineClass &engine, CEngineConfig &config)
{
    const QStringList lines = RuleLines::UpToEmpty(config.GetValue(u"JavaArray"_s));
    if (lines.isEmpty())
        return {};

    std::vector<Row> rows;
    for (const QString &page : text.split(UnparsedPageMarker, Qt::SkipEmptyParts)) {
        const int count = ResultCount(page, lines.first());
        const size_t firstRow = rows.size();
        if (count <= 0 || firstRow + count > size_t(std::max(10, engine.NumMatches)))
            break;
        rows.resize(firstRow + count);
        for (int column = 0; column < MaximumColumns && column + 1 < lines.size(); ++column)
            ReadColumn(page, lines.at(column + 1), column, rows, firstRow);
    }
    return Table(rows);
}

QString SetJavaArrayDelimiters(const QString &arrayText)
{
    const QString separator = u"\" , \""_s;
    QString text = arrayText;
    text.replace("\" , \"\""_L1, "\" , \" \""_L1);
    return text.replace("\",\""_L1, separator)
        .replace("\" ,\""_L1, separator)
        .replace("\", \""_L1, separator);
}

} // namespace MissionModule
