#include "critic/windows/frmEditNoiseWords.h"

#include "controls/Layouts.h"
#include "platform/ConnectHandler.h"
#include "platform/windows/CommonProcs.h"

#include <QGridLayout>
#include <QLabel>
#include <QListWidget>
#include <QPushButton>

using namespace Qt::StringLiterals;

QStringList frmEditNoiseWords::EditNoiseWordsList(const QStringList &words, const QStringList &defaults,
                                                  QWidget *owner)
{
    const auto dialog = CommonProcs::ShowModal(new frmEditNoiseWords(words, defaults, owner));
    return dialog ? dialog->m_words : words;
}

frmEditNoiseWords::frmEditNoiseWords(const QStringList &words, const QStringList &defaults, QWidget *owner)
    : QDialog(owner)
    , lstNoiseWords(Named(new QListWidget, u"lstNoiseWords"_s))
{
    Named(this, u"frmEditNoiseWords"_s)->setWindowTitle(u"Edit Noise Words"_s);
    auto *cmdAdd = Named(new QPushButton(u"&Add..."_s), u"cmdAdd"_s, 23702);
    auto *cmdDelete = Named(new QPushButton(u"&Delete"_s), u"cmdDelete"_s, 23701);
    auto *cmdRestoreDefaults = Named(new QPushButton(u"Restore Defaults"_s), u"cmdRestoreDefaults"_s);
    auto *cmdClose = Named(new QPushButton(u"&Close"_s), u"cmdClose"_s, 23706);
    lstNoiseWords->setSelectionMode(QAbstractItemView::ExtendedSelection);
    cmdDelete->setEnabled(false);

    auto *layout = new QGridLayout(this);
    layout->addWidget(Named(LabelFor(lstNoiseWords, u"Noise Words:"_s), u"lblNoiseWords"_s), 0, 0);
    layout->addWidget(lstNoiseWords, 1, 0, 4, 1);
    layout->addWidget(cmdAdd, 1, 1);
    layout->addWidget(cmdDelete, 2, 1);
    layout->addWidget(cmdRestoreDefaults, 3, 1);
    layout->addWidget(cmdClose, 4, 1, Qt::AlignBottom);
    layout->setRowStretch(4, 1);
    Localisation::ApplyFormFonts(this);

    connect(lstNoiseWords, &QListWidget::itemSelectionChanged, cmdDelete,
            [this, cmdDelete] { cmdDelete->setEnabled(!lstNoiseWords->selectedItems().isEmpty()); });
    ConnectHandler(cmdAdd, &QPushButton::clicked, this, &frmEditNoiseWords::cmdAdd_Click);
    ConnectHandler(cmdDelete, &QPushButton::clicked, this, &frmEditNoiseWords::cmdDelete_Click);
    connect(cmdRestoreDefaults, &QPushButton::clicked, this, [this, defaults] { ShowWords(defaults); });
    connect(cmdClose, &QPushButton::clicked, this, &QDialog::accept);
    ShowWords(words);
}

void frmEditNoiseWords::ShowWords(const QStringList &words)
{
    m_words = words;
    m_words.sort(Qt::CaseInsensitive);
    lstNoiseWords->clearSelection();
    lstNoiseWords->clear();
    lstNoiseWords->addItems(m_words);
}

void frmEditNoiseWords::cmdAdd_Click()
{
    const QString word =
        CommonProcs::InputBox(this, u"Enter the new noise word:"_s, u"Add Noise Word"_s).trimmed();
    if (!word.isEmpty())
        ShowWords(m_words + QStringList(word));
}

/// One word a click, the lowest of those marked.
void frmEditNoiseWords::cmdDelete_Click()
{
    for (int row = lstNoiseWords->count() - 1; row >= 0; --row) {
        if (lstNoiseWords->item(row)->isSelected()) {
            m_words.removeAt(row);
            delete lstNoiseWords->takeItem(row);
            break;
        }
    }
    lstNoiseWords->clearSelection();
}
