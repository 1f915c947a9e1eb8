#include "critic/windows/frmVerifyComparePages.h"

#include "analysis/CCriticComparisonPages.h"
#include "controls/Layouts.h"
#include "controls/MultiList.h"
#include "core/GlobalModule.h"
#include "core/WebPageEditor.h"
#include "core/windows/MainFormHost.h"
#include "platform/ConnectHandler.h"
#include "platform/Screen.h"
#include "platform/windows/CommonProcs.h"
#include "platform/windows/HelpTopics.h"

#include <QGridLayout>
#include <QLabel>
#include <QPushButton>

using namespace Qt::StringLiterals;

namespace {
enum Column { Rank = 1, Url, Recommendation };
// In twips
constexpr double RankWidth = 750;
constexpr double LeastUrlWidth = 1600;
constexpr double LeastRecommendationWidth = 2800;
constexpr double Slack = 500;
constexpr int HelpTopic = 179;
} // namespace

bool frmVerifyComparePages::VerifyPages(CCriticComparisonPages &pages, const QString &keywords,
                                        QWidget *owner)
{
    const BusyPointer usual(Screen::Normal);
    auto *dialog = new frmVerifyComparePages(pages, keywords, owner);
    GlobalModule::SetStatus(dialog->windowTitle());
    const auto answered = CommonProcs::ShowModal(dialog);
    return answered && answered->result() == Accepted;
}

frmVerifyComparePages::frmVerifyComparePages(CCriticComparisonPages &pages, const QString &keywords,
                                             QWidget *owner)
    : QDialog(owner)
    , m_pages(pages)
    , MultiList1(Named(new MultiList, u"MultiList1"_s))
{
    Named(this, u"frmVerifyComparePages"_s)->setWindowTitle(u"Select Comparison Pages"_s);
    auto *cmdHelp = Named(new QPushButton(u"Help"_s), u"cmdHelp"_s);
    auto *cmdCancel = Named(new QPushButton(u"Cancel"_s), u"cmdCancel"_s);
    auto *cmdOK = Named(new QPushButton(u"OK"_s), u"cmdOK"_s);
    QLabel *lblIntroInfo = Named(
        Paragraph(u"The following are the Top %1 pages for '%2'. Please choose which pages you wish to "
                  "include in your Zara Veveda comparison:"_s.arg(QString::number(pages.Count()), keywords)),
        u"lblIntroInfo"_s);
    lblIntroInfo->setTextFormat(Qt::PlainText);

    auto *layout = new QVBoxLayout(this);
    layout->addWidget(lblIntroInfo);
    layout->addLayout(BuildList(), 1);
    layout->addWidget(Named(
        Hint(u"* For the best accuracy, you should avoid comparing your page to any pages that have changed "
             "since the engine originally indexed the page. You should also avoid any pages that appear to "
             "be cloaked since their content will differ between what you see and what the engine actually "
             "indexed."_s),
        u"lblHelpInfo1"_s));
    layout->addWidget(Named(
        Hint(u"Although it is not always possible to tell when a page has changed, the Zara Veveda looks for "
             "at least four indicators of a change. Press the Help button for an explanation of each change "
             "indicator and how it improves the Critic's accuracy."_s),
        u"lblHelpInfo2"_s));
    layout->addLayout(ButtonRow({cmdHelp}, {cmdCancel, cmdOK}));
    cmdOK->setDefault(true);
    setMinimumSize(620, 400);
    resize(760, 440);

    HelpTopics::Offer(cmdHelp, HelpTopic);
    ConnectHandler(cmdOK, &QPushButton::clicked, this, &frmVerifyComparePages::cmdOK_Click);
    connect(cmdCancel, &QPushButton::clicked, this, &QDialog::reject);
    ListPages();
}

QLayout *frmVerifyComparePages::BuildList()
{
    MultiList1->SetCheckBoxes(true);
    MultiList1->SetAllowColumnResize(true);
    MultiList1->SetContentToolTips(true);
    MultiList1->SetShowHeader(true);
    for (const QString &caption : {u"Rank"_s, u"URL"_s, u"Recommendation"_s})
        MultiList1->AddColumn(caption);

    auto *grid = new QGridLayout;
    grid->addWidget(MultiList1, 0, 0, 3, 1);
    grid->setRowStretch(2, 1);
    const auto addButton = [&](int row, const QString &name, const QString &caption, auto open) {
        auto *button = Named(new QPushButton(caption), name);
        button->setEnabled(false);
        grid->addWidget(button, row, 1);
        connect(MultiList1, &MultiList::Click, button,
                [this, button] { button->setEnabled(MultiList1->CurrentIndex() > 0); });
        ConnectHandler(button, &QPushButton::clicked, this,
                       [this, open] { open(m_pages.Item(MultiList1->CurrentIndex() - 1)); });
    };
    addButton(0, u"cmdBrowse"_s, u"Browse..."_s, [](const CCriticComparisonPage &page) {
        if (!page.Url.isEmpty())
            MainFormHost::Current().OpenURL(page.Url, true);
    });
    addButton(1, u"cmdViewSource"_s, u"View Source..."_s, [](const CCriticComparisonPage &page) {
        if (!page.FilePath.isEmpty())
            WebPageEditor::Open(page.FilePath);
    });
    return grid;
}

void frmVerifyComparePages::ListPages()
{
    double width = LeastRecommendationWidth;
    for (const CCriticComparisonPage &page : m_pages) {
        const QString advice = page.RecommendationText() + " - "_L1 + page.ReasonText();
        width = qMax(width, fontMetrics().horizontalAdvance(advice) * Screen::TwipsPerPixelX + Slack);
        const int row = MultiList1->Count() + 1;
        MultiList1->AddItem(false, row, {QString::number(page.Rank), page.Url, advice});
        MultiList1->SetSelected(row, page.Recommendation() == IncludeURL);
        MultiList1->SetCheckboxVisible(row, !page.ReasonIsUnrecoverable());
    }
    MultiList1->SetColumnWidth(Rank, RankWidth);
    MultiList1->SetColumnWidth(Recommendation, width);
}

void frmVerifyComparePages::resizeEvent(QResizeEvent *event)
{
    QDialog::resizeEvent(event);
    constexpr double BoxesAndScrollBar = 750;
    const double others = MultiList1->ColumnWidth(Rank) + MultiList1->ColumnWidth(Recommendation);
    MultiList1->SetColumnWidth(
        Url, qMax(LeastUrlWidth, MultiList1->width() * Screen::TwipsPerPixelX - others - BoxesAndScrollBar));
}

void frmVerifyComparePages::cmdOK_Click()
{
    for (int row = 1; row <= MultiList1->Count(); ++row)
        m_pages.Item(row - 1).Analyze = MultiList1->CheckboxVisible(row) && MultiList1->Selected(row);
    accept();
}
