#include "download/Download.h"

#include <algorithm>

int SearchLines::RowOf(qint32 searchId) const
{
    const auto number = m_numbers.constFind(searchId);
    if (number == m_numbers.cend())
        return -1;
    const auto line = std::ranges::lower_bound(m_lines, *number, {}, &Line::Number);
    return int(line - m_lines.cbegin());
}

QStringList SearchLines::Texts() const
{
    QStringList texts;
    texts.reserve(m_lines.size());
    for (const Line &line : m_lines)
        texts.append(line.Text);
    return texts;
}

void SearchLines::Set(qint32 searchId, const QString &text)
{
    int row = RowOf(searchId);
    if (row < 0) {
        row = Count();
        beginInsertRows({}, row, row);
        m_lines.append({++m_lastNumber, searchId, text});
        m_numbers.insert(searchId, m_lastNumber);
        endInsertRows();
    } else {
        m_lines[row].Text = text;
        emit dataChanged(index(row), index(row), {Qt::DisplayRole});
    }
    emit Changed(row);
}

void SearchLines::Remove(qint32 searchId)
{
    const int row = RowOf(searchId);
    if (row < 0)
        return;
    beginRemoveRows({}, row, row);
    m_lines.removeAt(row);
    m_numbers.remove(searchId);
    endRemoveRows();
}

void SearchLines::Clear()
{
    Fill({});
}

void SearchLines::Fill(const QStringList &texts)
{
    beginResetModel();
    m_numbers.clear();
    m_lines.clear();
    for (const QString &text : texts)
        m_lines.append({++m_lastNumber, 0, text});
    endResetModel();
}

int SearchLines::rowCount(const QModelIndex &parent) const
{
    return parent.isValid() ? 0 : Count();
}

QVariant SearchLines::data(const QModelIndex &index, int role) const
{
    return role == Qt::DisplayRole && index.isValid() ? QVariant(Text(index.row())) : QVariant();
}
