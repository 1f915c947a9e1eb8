#include "submitter/windows/GuidedUrlBox.h"

#include "platform/CommonModule.h"

using CommonModule::UpperCaseText;

namespace {
constexpr int LongList = 200;
}

GuidedUrlBox::GuidedUrlBox(QWidget *parent)
    : ComboBox(parent)
{
    SetSorted(true);
}

void GuidedUrlBox::AddGuidedUrl(const QString &url, bool force)
{
    if ((force || count() <= LongList) && !m_entries.contains(UpperCaseText(url))) {
        m_entries.insert(UpperCaseText(url));
        AddItem(url);
    }
}

void GuidedUrlBox::RemoveAllBut(const QStringList &urls)
{
    QSet<QString> kept;
    for (const QString &url : urls)
        kept.insert(UpperCaseText(url));
    m_entries.intersect(kept);
    for (int index = count() - 1; index >= 0; --index) {
        if (!m_entries.contains(UpperCaseText(itemText(index))))
            RemoveItem(index);
    }
}

void GuidedUrlBox::Choose(const QString &url)
{
    AddGuidedUrl(url, true);
    SetListIndex(findText(url, Qt::MatchFixedString));
}
