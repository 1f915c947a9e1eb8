/*
 * Offers the found keywords as a list of check boxes and returns the checked ones, one a line.
 * ShowKeywordSelect runs the dialog, the constructor fills the list with every row checked, and
 * cmdOK_Click gathers the result into m_sResult. The check states and row texts of the list are
 * the only record of the choice: clicks, the space key and the toggle button change the states,
 * and the quotes box rewrites the texts. Whatever changes a state also has to renew the caption of
 * the toggle button.
 */
#include "keywords/windows/frmKeywordSelect.h"

#include "controls/Layouts.h"
#include "core/KeywordPhrases.h"
#include "keywords/KeywordTexts.h"
#include "platform/AppInfo.h"
#include "platform/CommonProcs.h"
#include "platform/ConnectHandler.h"
#include "platform/Questions.h"
#include "platform/windows/CommonProcs.h"

#include <QCheckBox>
#include <QKeyEvent>
#include <QLabel>
#include <QListWidget>
#include <QPushButton>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

namespace {
QString Heading(KeywordBasket::Layout missionOption)
{
    switch (missionOption) {
    case KeywordBasket::PageBuilder:
        return u"Please select seven keywords that you would like to load into the Page Builder:"_s;
    case KeywordBasket::Critic:
        return u"Please select the keywords that you would like to load into the Zara Veveda:"_s;
    default:
        return u"Please select the keywords that you would like to load into the Zevazezu:"_s;
    }
}
} // namespace

frmKeywordSelect::frmKeywordSelect(const QString &keywords, KeywordBasket::Layout missionOption,
                                   QWidget *owner)
    : QDialog(owner)
    , m_nMissionOption(missionOption)
    , lstKeywords(Named(new QListWidget, u"lstKeywords"_s))
    , chkIncludeQuotes(Named(new QCheckBox(u"Surround keyword phrases with quotes for exact match/search"_s),
                             u"chkIncludeQuotes"_s))
    , cmdToggleSelection(Named(new QPushButton, u"cmdToggleSelection"_s))
{
    Named(this, u"frmKeywordSelect"_s);
    setWindowTitle(u"Keyword Selection"_s);
    auto *cmdOK = Named(new QPushButton(u"O&k"_s), u"cmdOK"_s);
    auto *cmdCancel = Named(new QPushButton(u"&Cancel"_s), u"cmdCancel"_s);
    auto *layout = new QVBoxLayout(this);
    layout->addWidget(Named(LabelFor(lstKeywords, Heading(missionOption)), u"lblHeading"_s));
    layout->addWidget(lstKeywords, 1);
    layout->addWidget(chkIncludeQuotes);
    layout->addLayout(ButtonRow({cmdToggleSelection}, {cmdOK, cmdCancel}));
    cmdOK->setDefault(true);

    // Filled before the signals are connected. Otherwise, setting the quotes box to match the
    // input would run chkIncludeQuotes_Click and rewrite phrases that should first appear as they
    // were read.
    FillList(KeywordTexts::ReadChoices(keywords));
    ConnectHandler(lstKeywords, &QListWidget::itemClicked, this, &frmKeywordSelect::ToggleCurrent);
    ConnectHandler(chkIncludeQuotes, &QCheckBox::toggled, this, &frmKeywordSelect::chkIncludeQuotes_Click);
    ConnectHandler(cmdToggleSelection, &QPushButton::clicked, this,
                   &frmKeywordSelect::cmdToggleSelection_Click);
    ConnectHandler(cmdOK, &QPushButton::clicked, this, &frmKeywordSelect::cmdOK_Click);
    connect(cmdCancel, &QPushButton::clicked, this, &QDialog::reject);
}

void frmKeywordSelect::FillList(const KeywordTexts::Choices &choices)
{
    lstKeywords->setUniformItemSizes(true);
    lstKeywords->setMinimumHeight(12 * lstKeywords->fontMetrics().lineSpacing());
    // Lets eventFilter see the keys that go to the list, which has the space bar toggle the
    // current row.
    lstKeywords->installEventFilter(this);
    lstKeywords->addItems(choices.Keywords);
    const int rowHeight = lstKeywords->fontMetrics().height() + 6; // else the boxes touch each other
    for (int i = 0; i < lstKeywords->count(); ++i) {
        // The box shows the choice, but a click anywhere in the row changes it.
        lstKeywords->item(i)->setFlags(Qt::ItemIsEnabled | Qt::ItemIsSelectable);
        lstKeywords->item(i)->setCheckState(Qt::Checked);
        lstKeywords->item(i)->setSizeHint({0, rowHeight});
    }
    lstKeywords->setCurrentRow(0);
    chkIncludeQuotes->setChecked(choices.HasQuotedPhrase);
    UpdateToggleCaption();
}

// Only cmdOK_Click fills m_sResult, so a cancel returns an empty string, and so does confirming
// with nothing checked.
QString frmKeywordSelect::ShowKeywordSelect(const QString &sKeywordList, KeywordBasket::Layout nMissionOption,
                                            QWidget *owner)
{
    const auto dialog = CommonProcs::ShowModal(new frmKeywordSelect(sKeywordList, nMissionOption, owner));
    return dialog ? dialog->m_sResult : QString();
}

// Space is swallowed after the toggle, so that the list does not act on the same key press again.
// Other events pass on to the dialog's own filter.
bool frmKeywordSelect::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() == QEvent::KeyPress && static_cast<QKeyEvent *>(event)->key() == Qt::Key_Space) {
        ToggleCurrent();
        return true;
    }
    return QDialog::eventFilter(watched, event);
}

int frmKeywordSelect::SelectedCount() const
{
    int count = 0;
    for (int i = 0; i < lstKeywords->count(); ++i)
        count += lstKeywords->item(i)->checkState() == Qt::Checked ? 1 : 0;
    return count;
}

// Serves both the mouse and the space bar. A click makes its row the current one before
// itemClicked arrives, so the current item is the clicked one. In an empty list there is none, and
// only the caption is set.
void frmKeywordSelect::ToggleCurrent()
{
    if (QListWidgetItem *item = lstKeywords->currentItem())
        item->setCheckState(item->checkState() == Qt::Checked ? Qt::Unchecked : Qt::Checked);
    UpdateToggleCaption();
}

void frmKeywordSelect::UpdateToggleCaption()
{
    cmdToggleSelection->setText(SelectedCount() > 0 ? u"De-select All"_s : u"Select All"_s);
}

// One checked row is enough to make this a de-select. With 3 of 10 checked, the first click clears
// all and the second checks all 10, which agrees with the caption that UpdateToggleCaption shows.
void frmKeywordSelect::cmdToggleSelection_Click()
{
    const Qt::CheckState state = SelectedCount() > 0 ? Qt::Unchecked : Qt::Checked;
    for (int i = 0; i < lstKeywords->count(); ++i)
        lstKeywords->item(i)->setCheckState(state);
    UpdateToggleCaption();
}

// Both functions take and return a text, so one pointer can stand for either. Rows that are not
// checked are rewritten too; they are then in the right form if the user checks them later.
void frmKeywordSelect::chkIncludeQuotes_Click()
{
    const auto rewrite =
        chkIncludeQuotes->isChecked() ? &KeywordTexts::QuotePhrase : &ModAnalyzer::StripQuotes;
    for (int i = 0; i < lstKeywords->count(); ++i)
        lstKeywords->item(i)->setText(rewrite(lstKeywords->item(i)->text()));
}

void frmKeywordSelect::cmdOK_Click()
{
    const int selected = SelectedCount();
    // How many must go: with a limit of 7 and 9 checked rows this is 2, the number that the
    // message asks to de-select. Zero or less is within the limit. The message spells out its 7,
    // so it has to be changed together with PageBuilderLimit.
    const int tooMany = selected - KeywordTexts::PageBuilderLimit;
    if (m_nMissionOption == KeywordBasket::PageBuilder && tooMany > 0) {
        Questions::Tell(
            CommonProcs::FormatMessage(
                u"You may only select 7 keywords for loading into Page Builder. You have selected "
                "%1 keywords. Please de-select %2 and then proceed."_s,
                {{u"%1"_s, QString::number(selected)}, {u"%2"_s, QString::number(tooMany)}}),
            AppInfo::ProductName(), Questions::Icon::None);
        // Leaves the dialog open with its choices intact, so the user can uncheck some and try
        // again.
        return;
    }
    QStringList keywords;
    for (int i = 0; i < lstKeywords->count(); ++i)
        if (lstKeywords->item(i)->checkState() == Qt::Checked)
            keywords += lstKeywords->item(i)->text();
    m_sResult = keywords.join(u"\r\n"_s);
    accept();
}
