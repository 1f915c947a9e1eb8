#include "keywords/windows/KeywordBasket.h"

#include "controls/CheckBox.h"
#include "controls/Layouts.h"
#include "controls/LinkLabel.h"
#include "keywords/windows/KeywordBox.h"
#include "platform/ConnectHandler.h"
#include "platform/windows/HelpTopics.h"
#include "settings/ServiceSettings.h"

#include <QApplication>
#include <QButtonGroup>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QRadioButton>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

namespace {
constexpr int KeywordHelpTopic = 118;
constexpr int CommandmentsHelpTopic = 350;
constexpr int PageBuilderLines = 8;

/// The rules of good conduct, with the way to all twelve.
QWidget *Commandments()
{
    auto *frame =
        Named(new QGroupBox(u"IMPORTANT: Use Responsible Best Practices for Search Engine Optimization!"_s),
              u"fraTwelveCommandments"_s);
    auto *link = Named(new LinkLabel, u"lblSearchCommandments"_s);
    link->SetText(u"Twelve Commandments of Search Engine Marketing"_s, true);
    ConnectHandler(link, &LinkLabel::Click, frame, [] { HelpTopics::Show(CommandmentsHelpTopic); });

    auto *layout = new QVBoxLayout(frame);
    layout->addWidget(
        Named(Paragraph(u"Create pages that are unique within your site and contain valuable content to "
                        "avoid inadvertently spamming a search engine. For other important rules "
                        "before you build your page, please see:"_s),
              u"lblSpamCaution"_s));
    layout->addWidget(link);
    return frame;
}
} // namespace

KeywordBasket::KeywordBasket(Layout layoutType, QWidget *parent)
    : QWidget(parent)
    , m_layoutType(layoutType)
    , txtKeywords(Named(new KeywordBox(this), u"txtKeywords"_s))
    , txtEnterKeyword(Named(new QLineEdit(this), u"txtEnterKeyword"_s))
    , lstKeywords(Named(new QListWidget(this), u"lstKeywords"_s))
    , lblKeywordCount(Named(new QLabel, u"lblKeywordCount"_s))
    , chkSearchKeywords(
          Named(new CheckBox(u"Search for these keywords/phrases"_s), u"chkSearchKeywords"_s, 25282))
    , m_matchOptions(new QButtonGroup(this))
    , chkCaseSensitive(Named(
          new CheckBox(u"Search is Case Sensitive (i.e. ALL, all, All, are counted as different keywords)"_s),
          u"chkCaseSensitive"_s, 23311))
    , optImportMethod(new QButtonGroup(this))
    , cmdImportKeywords(Named(new QPushButton(u"Import Keywords..."_s), u"cmdImportKeywords"_s))
    , cmdKeywordHelp(Named(new QPushButton(u"Keyword Help"_s), u"cmdKeywordHelp"_s))
    , cmdLoadList(Named(new QPushButton(u"Open Keyword List..."_s), u"cmdLoadList"_s))
    , cmdSaveList(Named(new QPushButton(u"Save Keyword List..."_s), u"cmdSaveList"_s))
    , cmdClearList(Named(new QPushButton(u"Clear Keyword List..."_s), u"cmdClearList"_s))
    , fraImportKeywords(BuildImportFrame())
    , fraReporter(BuildReporterFrame())
    , fraCritic(BuildCriticFrame())
    , fraKeywordListButtons(BuildListButtons())
{
    lstKeywords->setUniformItemSizes(true);
    for (QWidget *control : std::initializer_list<QWidget *>{txtKeywords, txtEnterKeyword, lstKeywords}) {
        control->setAccessibleName(u"Keywords"_s); // the text above them is an explanation
        control->installEventFilter(this);
    }

    auto *grid = new QGridLayout(this);
    grid->setContentsMargins({}); // the host's page has its own
    if (layoutType == Ranking)
        PlaceForRanking(grid);
    else if (layoutType == PageBuilder)
        PlaceForPageBuilder(grid);
    else
        PlaceForCritic(grid);
    for (QWidget *control :
         std::initializer_list<QWidget *>{txtKeywords, txtEnterKeyword, lstKeywords, fraReporter, fraCritic})
        control->setVisible(grid->indexOf(control) >= 0);

    ShowMatch();
    txtKeywords_Change();
    m_modified = false;
    ConnectControls();
}

KeywordBasket::~KeywordBasket()
{
    qApp->disconnect(this); // ~QWidget takes the focus away when this is no basket any more
}

/// Room for the explanations too, which need the more lines the narrower they are.
QSize KeywordBasket::minimumSizeHint() const
{
    const QSize size = QWidget::minimumSizeHint();
    return {size.width(), layout()->minimumHeightForWidth(size.width())};
}

QWidget *KeywordBasket::BuildImportFrame()
{
    auto *frame = Named(new QWidget(this), u"fraImportKeywords"_s);
    auto *layout = new QVBoxLayout(frame);
    layout->setContentsMargins({});
    layout->addWidget(
        Named(Paragraph(u"To save time, you may import your keywords from:"_s), u"lblSelectInfo"_s));

    for (const QString &source : {u"Wordtracker Keywords"_s, u"Meta Tag"_s, u"Loglumen"_s}) {
        const int index = int(optImportMethod->buttons().size());
        auto *option = Named(new QRadioButton(source), u"optImportMethod(%1)"_s.arg(index));
        optImportMethod->addButton(option, index);
        layout->addWidget(option);
    }
    optImportMethod->button(WordTrackerAccess::Load().IsSet() ? KeywordService : MetaTag)->setChecked(true);

    layout->addSpacing(layout->spacing());
    layout->addWidget(cmdImportKeywords);
    layout->addWidget(cmdKeywordHelp);
    layout->addStretch();
    // The buttons say how wide the frame is, the text breaks to fit.
    frame->setFixedWidth(
        qMax(cmdImportKeywords->sizeHint().width(), optImportMethod->button(0)->sizeHint().width()));
    return frame;
}

QWidget *KeywordBasket::BuildReporterFrame()
{
    auto *frame = Named(new QWidget(this), u"fraReporter"_s);
    auto *layout = new QVBoxLayout(frame);
    layout->setContentsMargins({});
    layout->addWidget(lblKeywordCount);
    layout->addWidget(chkSearchKeywords);
    return frame;
}

QWidget *KeywordBasket::BuildCriticFrame()
{
    auto *frame = Named(new QWidget(this), u"fraCritic"_s);
    auto *layout = new QVBoxLayout(frame);
    layout->setContentsMargins({});
    layout->addWidget(chkCaseSensitive);

    const auto add = [&](KeywordMatch::Option option, const QString &name, const QString &text) {
        auto *button = Named(new QRadioButton(text), name);
        m_matchOptions->addButton(button, int(option));
        layout->addWidget(button);
    };
    add(KeywordMatch::Option::Exact, u"chkExactMatch"_s,
        u"Analyze Based on Exact Match Search (all words together)"_s);
    add(KeywordMatch::Option::Partial, u"chkPartialMatches"_s,
        u"Match on Partial words (i.e. 'develop' finds a match within word 'development')"_s);
    add(KeywordMatch::Option::Neither, u"chkNeitherMatches"_s, u"Neither Exact nor Partial Matches"_s);
    return frame;
}

QWidget *KeywordBasket::BuildListButtons()
{
    auto *frame = Named(new QWidget(this), u"fraKeywordListButtons"_s);
    auto *layout = new QGridLayout(frame);
    layout->setContentsMargins({});
    layout->addWidget(cmdLoadList, 0, 0);
    layout->addWidget(cmdSaveList, 0, 1);
    layout->addWidget(cmdClearList, 0, 2);
    layout->setColumnStretch(3, 1);
    return frame;
}

void KeywordBasket::PlaceForRanking(QGridLayout *grid)
{
    grid->addWidget(
        Named(
            Paragraph(
                u"Enter the keyword or phrase related to your web site and be sure to place each keyword or "
                "phrase on a separate line. To simulate an exact phrase search, enclose the search phrases "
                "within quotes. Select Keyword Help to learn more about choosing the correct keywords and "
                "phrases."_s),
            u"lblComment"_s),
        0, 0, 1, 2);
    grid->addWidget(txtKeywords, 1, 0);
    grid->addWidget(fraImportKeywords, 1, 1);
    grid->addWidget(fraReporter, 2, 0, 1, 2);
    grid->addWidget(fraKeywordListButtons, 3, 0, 1, 2);
    grid->setRowStretch(1, 1);
    grid->setColumnStretch(0, 1);
    setFocusProxy(txtKeywords);
}

void KeywordBasket::PlaceForPageBuilder(QGridLayout *grid)
{
    const int border = txtKeywords->frameWidth() + int(txtKeywords->document()->documentMargin());
    txtKeywords->setMinimumHeight(PageBuilderLines * txtKeywords->fontMetrics().lineSpacing() + 2 * border);

    // The labels stand beside the first two lines of the box.
    auto *labels = new QVBoxLayout;
    labels->setSpacing(0);
    labels->setContentsMargins(0, border, 0, 0);
    labels->addWidget(Named(new QLabel(u"Primary Keyword: "_s), u"lblPrimary"_s), 0, Qt::AlignRight);
    labels->addWidget(Named(new QLabel(u"Secondary Keywords: "_s), u"lblSecondary"_s), 0, Qt::AlignRight);
    labels->addStretch();

    grid->addWidget(
        Named(Paragraph(u"Please enter a primary keyword or phrase that you wish to emphasize on this "
                        "page along with up to six secondary keywords or phrases. You may enter "
                        "multiple keyword phrases by entering each on its own line in the space "
                        "provided below."_s),
              u"lblComment"_s),
        0, 0, 1, 3);
    grid->addWidget(
        Named(Paragraph(u"Only enter keywords which specifically apply to the content of this page and "
                        "your web site. For more information about keyword selection, click the Keyword "
                        "Help button."_s),
              u"lblInfoGen1"_s),
        1, 0, 1, 3);
    grid->addLayout(labels, 2, 0);
    grid->addWidget(txtKeywords, 2, 1);
    grid->addWidget(fraImportKeywords, 2, 2);
    grid->addWidget(fraKeywordListButtons, 3, 1, 1, 2);
    grid->addWidget(Commandments(), 4, 0, 1, 3);
    grid->setRowStretch(2, 1);
    grid->setColumnStretch(1, 1);
    setFocusProxy(txtKeywords);
}

void KeywordBasket::PlaceForCritic(QGridLayout *grid)
{
    grid->addWidget(
        Named(Paragraph(u"Please enter or select the keyword or phrase for which you wish to optimize your "
                        "page."_s),
              u"lblComment"_s),
        0, 0, 1, 2);
    grid->addWidget(txtEnterKeyword, 1, 0);
    grid->addWidget(lstKeywords, 2, 0);
    grid->addWidget(fraImportKeywords, 1, 1, 2, 1);
    grid->addWidget(fraCritic, 3, 0, 1, 2);
    grid->addWidget(fraKeywordListButtons, 4, 0, 1, 2);
    grid->setRowStretch(2, 1);
    grid->setColumnStretch(0, 1);
    setFocusProxy(txtEnterKeyword);
}

void KeywordBasket::ConnectControls()
{
    ConnectHandler(txtKeywords, &TextBox::Change, this, &KeywordBasket::txtKeywords_Change);
    ConnectHandler(txtEnterKeyword, &QLineEdit::textEdited, this,
                   [this](const QString &text) { MatchChanged(m_match.EditKeyword(text)); });
    // Also the chosen row again: its keyword may have been edited meanwhile.
    ConnectHandler(lstKeywords, &QListWidget::itemSelectionChanged, this, &KeywordBasket::lstKeywords_Click);
    ConnectHandler(lstKeywords, &QListWidget::itemClicked, this, &KeywordBasket::lstKeywords_Click);
    ConnectHandler(m_matchOptions, &QButtonGroup::idClicked, this,
                   [this](int option) { MatchChanged(m_match.Choose(KeywordMatch::Option(option))); });
    ConnectHandler(chkCaseSensitive, &QCheckBox::toggled, this, [this] { SetModified(true); });
    ConnectHandler(chkSearchKeywords, &QCheckBox::clicked, this, [this] { SetModified(true); });

    ConnectHandler(cmdImportKeywords, &QPushButton::clicked, this, &KeywordBasket::cmdImportKeywords_Click);
    ConnectHandler(cmdLoadList, &QPushButton::clicked, this, &KeywordBasket::cmdLoadList_Click);
    ConnectHandler(cmdSaveList, &QPushButton::clicked, this, &KeywordBasket::cmdSaveList_Click);
    ConnectHandler(cmdClearList, &QPushButton::clicked, this, &KeywordBasket::cmdClearList_Click);
    ConnectHandler(cmdKeywordHelp, &QPushButton::clicked, this, [] { HelpTopics::Show(KeywordHelpTopic); });

    ConnectHandler(qApp, &QApplication::focusChanged, this, [this](const QWidget *old, const QWidget *now) {
        const bool had = old && isAncestorOf(old);
        const bool has = now && isAncestorOf(now);
        if (has && !had)
            emit GotFocus();
        else if (had && !has)
            emit LostFocus();
    });
}
