#include "core/windows/modRankora.h"

#include "platform/CommonProcs.h"

#include <QComboBox>
#include <QListWidget>

using namespace Qt::StringLiterals;

namespace {
template <class Control> int Populate(Control *control, const QString &text, const QString &delimiter)
{
    control->clear();
    control->addItems(CommonProcs::Tokens(text, delimiter));
    return control->count();
}
} // namespace

namespace modRankora {

int PopulateList(QComboBox *box, const QString &text, const QString &delimiter)
{
    return Populate(box, text, delimiter);
}

int PopulateList(QListWidget *list, const QString &text, const QString &delimiter)
{
    return Populate(list, text, delimiter);
}

int SetListIndexByName(QComboBox *box, const QString &text)
{
    const int index = box->findText(text, Qt::MatchExactly | Qt::MatchCaseSensitive);
    if (index >= 0)
        box->setCurrentIndex(index);
    return index;
}

int SetListIndexByName(QListWidget *list, const QString &text)
{
    const auto found = list->findItems(text, Qt::MatchExactly | Qt::MatchCaseSensitive);
    if (found.isEmpty())
        return -1;
    list->setCurrentItem(found.first());
    return list->row(found.first());
}
} // namespace modRankora
