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
    const int row = RowOf(searchId);
    if (row < 0) {
        m_numbers.insert(searchId, m_lastNumber + 1);
        Append({m_lastNumber + 1, searchId, text});
        return;
    }
    m_lines[row].Text = text;
    emit dataChanged(index(row), index(row), {Qt::DisplayRole});
    emit Changed(row);
}

void SearchLines::Append(const Line &line)
{
    const int row = Count();
    beginInsertRows({}, row, row);
    m_lines.append(line);
    m_lastNumber = line.Number;
    endInsertRows();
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
    beginResetModel();
    m_numbers.clear();
    m_lines.clear();
    endResetModel();
}

int SearchLines::rowCount(const QModelIndex &parent) const
{
    return parent.isValid() ? 0 : Count();
}

QVariant SearchLines::data(const QModelIndex &index, int role) const
{
    const bool isText = role == Qt::DisplayRole || role == Qt::ToolTipRole;
    return isText && index.isValid() ? QVariant(Text(index.row())) : QVariant();
}
