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
    for (const Move &move : m_moves) {
        if (!rest.startsWith(move.From, Qt::CaseInsensitive))
            continue;
        const QStringView behind = rest.sliced(move.From.size());
        if (behind.isEmpty() || (move.IsFolder ? EndsFolder(behind.front()) : !IsOfName(behind.front())))
            return &move;
    }
    return nullptr;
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
