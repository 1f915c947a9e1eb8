#pragma once

#include <QString>
#include <QStringList>

/// Where a mission's keywords came from; several may have given some.
namespace KeywordSource {
enum Flag {
    KeywordService = 1,
    MetaTag = 2,
    LogAnalysis = 4,
    Typed = 8,
};
/// As the user reads it.
QString Name(int flags);
} // namespace KeywordSource

/// Lists of keywords as text: one a line, parted by CR LF, or all in one line, parted by ", ".
namespace KeywordTexts {

/// The page builder takes no more.
inline constexpr int PageBuilderLimit = 7;

QString ToLines(const QString &keywords);
QString ToOneLine(const QString &lines);
QString ToOneLine(const QStringList &keywords);
/// Blank lines don't count, except before the first keyword.
int Count(const QString &lines);
/// The first lines, without blank ones before them.
QString FirstLines(const QString &lines, int count);

struct Merged {
    QString Lines;
    int Added = 0;
    bool LimitReached = false; ///< some were left out
};
/// Adds the keywords that are not listed yet. Limit 0 is none.
Merged Merge(const QString &lines, const QString &newLines, int limit = 0);

/// The keywords of a list from which the user chooses.
struct Choices {
    QStringList Keywords;
    bool HasQuotedPhrase = false;
};
Choices ReadChoices(const QString &lines);
/// In double quotes if it is a phrase.
QString QuotePhrase(const QString &keyword);
} // namespace KeywordTexts
