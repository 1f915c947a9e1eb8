#include "keywords/KeywordTexts.h"

#include "core/KeywordPhrases.h"
#include "platform/TextFunctions.h"

#include <QSet>

using namespace Qt::StringLiterals;
using TextFunctions::Trim;

namespace {
const QString LineEnd = u"\r\n"_s;
const QString Comma = u", "_s;
} // namespace

QString KeywordSource::Name(int flags)
{
    switch (flags) {
    case KeywordService:
        return u"Wordtracker Keywords"_s;
    case MetaTag:
        return u"Meta Tag"_s;
    case LogAnalysis:
        return u"Loglumen"_s;
    case Typed:
        return u"User Inputted"_s;
    default:
        return u"Multiple Sources"_s;
    }
}

namespace KeywordTexts {

QString ToLines(const QString &keywords)
{
    return keywords.contains(LineEnd) ? keywords : QString(keywords).replace(Comma, LineEnd);
}

QString ToOneLine(const QString &lines)
{
    QString text = Trim(QString(lines).replace(LineEnd, Comma));
    while (text.contains(" , "_L1))
        text.replace(" , "_L1, Comma);
    return text;
}

QString ToOneLine(const QStringList &keywords)
{
    QStringList trimmed;
    trimmed.reserve(keywords.size());
    for (const QString &keyword : keywords)
        trimmed += Trim(keyword);
    QString text = Trim(trimmed.join(Comma));
    if (text.endsWith(u','))
        text.chop(1);
    return text;
}

int Count(const QString &lines)
{
    const auto keywords = QStringView(lines).split(LineEnd, Qt::SkipEmptyParts);
    const bool blankFirst = !keywords.isEmpty() && lines.startsWith(LineEnd);
    return int(keywords.size()) + (blankFirst ? 1 : 0);
}

QString FirstLines(const QString &lines, int count)
{
    QStringList kept = lines.split(LineEnd).mid(0, count);
    while (!kept.isEmpty() && kept.first().isEmpty())
        kept.removeFirst();
    return kept.join(LineEnd);
}

Merged Merge(const QString &lines, const QString &newLines, int limit)
{
    Merged merged{.Lines = lines};
    int count = Count(lines);
    const QStringList present = lines.split(LineEnd);
    QSet<QString> listed(present.begin(), present.end());
    QString last = present.last();

    const QStringList keywords = newLines.split(LineEnd, Qt::SkipEmptyParts);
    for (const QString &keyword : keywords) {
        if (limit > 0 && count >= limit) {
            merged.LimitReached = true;
            break;
        }
        if (listed.contains(keyword))
            continue;
        if (Trim(last).isEmpty())
            merged.Lines.chop(last.size());
        else
            merged.Lines += LineEnd;
        merged.Lines += keyword;
        last = keyword;
        listed.insert(keyword);
        ++merged.Added;
        ++count;
    }
    return merged;
}

Choices ReadChoices(const QString &lines)
{
    Choices choices;
    const QStringList keywords = lines.split(LineEnd, Qt::SkipEmptyParts);
    choices.Keywords.reserve(keywords.size());
    for (const QString &keyword : keywords) {
        choices.Keywords += keyword.contains(u' ') ? keyword : ModAnalyzer::StripQuotes(keyword);
        choices.HasQuotedPhrase |= choices.Keywords.last().startsWith(u'"');
    }
    if (!choices.HasQuotedPhrase)
        for (QString &keyword : choices.Keywords)
            keyword = ModAnalyzer::StripQuotes(keyword);
    return choices;
}

QString QuotePhrase(const QString &keyword)
{
    return keyword.contains(u' ') ? u'"' + keyword + u'"' : keyword;
}
} // namespace KeywordTexts
