#include "scheduler/EventCommandLine.h"

#include "core/MissionTexts.h"
#include "platform/AppInfo.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/TextFunctions.h"

using namespace Qt::StringLiterals;
using namespace CommonProcs;

namespace {
const QStringList MainProgramWords{
    u"START"_s,  u"MISSIONPATH"_s,   u"CLOSE"_s,       u"MINIMIZE"_s,   u"HIDELOG"_s,
    u"RETRY"_s,  u"SLOWSEARCH"_s,    u"SLOWSUBMIT"_s,  u"AUTOSELECT"_s, u"RERUN"_s,
    u"HANGUP"_s, u"MISSIONHANGUP"_s, u"FORCEDIALUP"_s, u"/SO"_s,        u"NOUPDATES"_s,
};

/// The line in capitals between two blanks, with all that stands in parentheses blotted out. Where
/// " WORD" is found in it, the word begins in the line.
QString Outline(const QString &line)
{
    QString outline = u' ' + CommonModule::UpperCaseText(line) + u' ';
    QList<qsizetype> open;
    for (qsizetype i = 0; i < outline.size(); ++i) {
        if (outline.at(i) == u'(')
            open.append(i + 1);
        else if (outline.at(i) == u')' && !open.isEmpty())
            std::fill(outline.begin() + open.takeLast(), outline.begin() + i, u'_');
    }
    return outline;
}

struct Token {
    qsizetype Begin;
    qsizetype ArgumentsBegin;
    qsizetype ArgumentsSize;
};

/// One whose parenthesis is never closed is the user's own text.
std::optional<Token> FindToken(const QString &line, const QString &word)
{
    const QString outline = Outline(line);
    const QString opening = u' ' + word + u'(';
    for (qsizetype at = outline.indexOf(opening); at >= 0; at = outline.indexOf(opening, at + 1)) {
        const qsizetype first = at + opening.size();
        qsizetype end = first;
        while (outline.at(end) == u'_')
            ++end;
        if (outline.at(end) == u')')
            return Token{at, first - 1, end - first};
    }
    return std::nullopt;
}

/// Takes the blank before it along.
QString Cut(QString line, qsizetype begin, qsizetype end)
{
    begin = std::max<qsizetype>(begin - 1, 0);
    return line.remove(begin, end - begin).trimmed();
}

QString Appended(const QString &line, const QString &word)
{
    return (line.trimmed() + u' ' + word).trimmed();
}
} // namespace

namespace EventCommandLine {

bool HasFlag(const QString &line, const QString &word)
{
    return Outline(line).contains(u' ' + word + u' ');
}

QString WithFlag(const QString &line, const QString &word, bool present)
{
    const qsizetype at = Outline(line).indexOf(u' ' + word + u' ');
    if (present)
        return at < 0 ? Appended(line, word) : line;
    return at < 0 ? line : WithFlag(Cut(line, at, at + word.size()), word, false);
}

QString WithToken(const QString &line, const QString &word, const std::optional<QString> &arguments)
{
    const std::optional<Token> old = FindToken(line, word);
    const QString rest = old ? Cut(line, old->Begin, old->ArgumentsBegin + old->ArgumentsSize + 1) : line;
    return arguments ? Appended(rest, word + u'(' + *arguments + u')') : rest;
}

std::optional<QString> Arguments(const QString &line, const QString &word)
{
    if (const std::optional<Token> token = FindToken(line, word))
        return line.sliced(token->ArgumentsBegin, token->ArgumentsSize);
    return std::nullopt;
}

QString WithArguments(const QString &line, const QString &word, const QString &arguments)
{
    const std::optional<Token> token = FindToken(line, word);
    return token ? QString(line).replace(token->ArgumentsBegin, token->ArgumentsSize, arguments) : line;
}

QString ForMainProgram(const QString &line)
{
    QString itsOwn = line;
    const QString outline = Outline(line);
    for (const QString &word : MainProgramWords) {
        const QString begin = u' ' + word;
        for (qsizetype at = outline.indexOf(begin); at >= 0; at = outline.indexOf(begin, at + 1)) {
            const QChar next = outline.at(at + begin.size());
            if (next == u' ' || next == u'(')
                itsOwn.replace(at, word.size(), word);
        }
    }
    return itsOwn;
}

QString Escaped(const QString &path)
{
    return FormatMessage(path, {{u","_s, u"{A:44}"_s}, {u"("_s, u"{A:40}"_s}, {u")"_s, u"{A:41}"_s}});
}

QString Unescaped(const QString &text)
{
    try {
        return MissionModule::ExpandCharCodes(text);
    } catch (const RunTimeError &) {
        return text;
    }
}

QString ListOfMissions(const QStringList &missions, const QString &folder)
{
    QStringList items;
    for (const QString &mission : missions)
        items << Escaped(IsInFolder(mission, folder) ? GetFileName(mission) : mission);
    return items.join(u',');
}

QStringList MissionsOfList(const QString &list, const QString &folder)
{
    QStringList missions;
    for (const QString &item : list.split(u',')) {
        if (const QString name = Unescaped(item.trimmed()); !name.isEmpty())
            missions << (GetFileName(name) == name ? PathJoin(folder, name) : name);
    }
    return missions;
}

bool IsInFolder(const QString &path, const QString &folder)
{
    return TextFunctions::SameText(StripTrailingBackslash(GetFolder(path)), StripTrailingBackslash(folder));
}

QString ListFile(const QString &line, const QString &missionFolder)
{
    const QString name = Unescaped(Arguments(line, u"START"_s).value_or(QString()).trimmed());
    if (!name.endsWith(".txt"_L1, Qt::CaseInsensitive))
        return {};
    if (GetFileName(name) != name)
        return name;
    const QString withMissions = PathJoin(missionFolder, name);
    return FileExists(withMissions) ? withMissions : PathJoin(AppInfo::UserDataFolder(), name);
}
} // namespace EventCommandLine
