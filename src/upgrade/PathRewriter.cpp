#include "upgrade/PathRewriter.h"

#include <algorithm>

namespace {
bool IsOfName(QChar character)
{
    return character.isLetterOrNumber() || QStringView(u"_-.:/\\").contains(character);
}

/// Not a blank: "Results 2" is another folder than "Results".
bool EndsFolder(QChar character)
{
    return QStringView(u"/\\,)\"\r\n").contains(character);
}
} // namespace

void PathRewriter::Add(const Move &move)
{
    if (move.From.isEmpty())
        return;
    const auto shorter = std::ranges::find_if(
        m_moves, [&](const Move &other) { return other.From.size() < move.From.size(); });
    m_moves.insert(shorter, move);
}

const PathRewriter::Move *PathRewriter::MoveAt(QStringView rest) const
{
    const Move *found = nullptr;
    for (const Move &move : m_moves) {
        if (found && move.From.size() < found->From.size())
            break;
        if (!rest.startsWith(move.From, Qt::CaseInsensitive))
            continue;
        const QStringView behind = rest.sliced(move.From.size());
        const bool isWhole =
            behind.isEmpty() || (move.IsFolder ? EndsFolder(behind.front()) : !IsOfName(behind.front()));
        if (isWhole && (!found || rest.startsWith(move.From)))
            found = &move;
    }
    return found;
}

QString PathRewriter::Rewrite(const QString &text) const
{
    QString rewritten;
    for (qsizetype at = 0; at < text.size();) {
        const bool beginsName = at == 0 || !IsOfName(text[at - 1]);
        if (const Move *move = beginsName ? MoveAt(QStringView(text).sliced(at)) : nullptr) {
            rewritten += move->To;
            at += move->From.size();
        } else {
            rewritten += text[at++];
        }
    }
    return rewritten;
}
