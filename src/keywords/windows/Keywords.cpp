/*
 * Lays out a two-column editor, with the keyword box on the left and the title and description
 * boxes on the right, each above a label for its figures. A change signal from a box runs its
 * handler, which rewrites the label and emits Change. The handlers for title and description also
 * test the limits between those two steps. Their figures count how often the keywords occur, so
 * the keyword handler runs the other two as well. A new limit takes the same path through
 * UpdateStatus, so listeners hear Change although no text differs.
 */
#include "keywords/windows/Keywords.h"

#include "controls/Layouts.h"
#include "keywords/KeywordTexts.h"
#include "keywords/windows/KeywordBox.h"
#include "platform/CommonModule.h"
#include "platform/ConnectHandler.h"
#include "platform/windows/HelpTopics.h"

#include <QLabel>
#include <QLineEdit>
#include <QToolButton>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {
struct TipButton {
    QString Name;
    int TextNumber;
    QString ToolTip;
    int HelpTopic;
};

/// A heading over its box, with a button that explains what makes a good text.
QHBoxLayout *Heading(const QString &name, int textNumber, const QString &text, QWidget *box,
                     const TipButton &tips)
{
    auto *button = Named(new QToolButton, tips.Name);
    button->setText(u"?"_s);
    button->setToolTip(GetLocalizedText(tips.TextNumber, tips.ToolTip));
    // The button shows only a question mark, so the tip doubles as the name that a screen reader
    // speaks.
    button->setAccessibleName(button->toolTip());
    button->setFocusPolicy(Qt::TabFocus);
    // The topic is copied into the handler because tips is a temporary of the caller and is gone
    // long before the first click.
    ConnectHandler(button, &QToolButton::clicked, button,
                   [topic = tips.HelpTopic] { HelpTopics::Show(topic); });
    return BoxRow(Named(LabelFor(box, text), name, textNumber), {button});
}
} // namespace

Keywords::Keywords(QWidget *parent)
    : QWidget(parent)
    , txtKeywords(Named(new KeywordBox, u"txtKeywords"_s))
    , lblKeywordCount(Named(Hint({}), u"lblKeywordCount"_s))
    , txtTitle(Named(new QLineEdit, u"txtTitle"_s))
    , lblTitleInfo(Named(Hint({}), u"lblTitleInfo"_s))
    , txtDescription(Named(new TextBox, u"txtDescription"_s))
    , lblDescriptionInfo(Named(Hint({}), u"lblDescriptionInfo"_s))
    , m_keywordColumn(new QVBoxLayout)
{

    m_keywordColumn->addLayout(Heading(u"lblKeywords"_s, 24809, u"Keywords (one word/phrase per line):"_s,
                                       txtKeywords, {u"cmdKeywordTips"_s, 24803, u"Keyword Tips"_s, 118}));
    m_keywordColumn->addWidget(txtKeywords, 1);
    m_keywordColumn->addWidget(lblKeywordCount);

    auto *texts = new QVBoxLayout;
    texts->addLayout(Heading(u"lblTitle"_s, 24811, u"Web site title:"_s, txtTitle,
                             {u"cmdTitleTips"_s, 24802, u"Title Tips"_s, 164}));
    texts->addWidget(txtTitle);
    texts->addWidget(lblTitleInfo);
    texts->addSpacing(texts->spacing());
    texts->addLayout(Heading(u"lblDescription"_s, 24810, u"Description:"_s, txtDescription,
                             {u"cmdDescriptionTips"_s, 24801, u"Description Tips"_s, 166}));
    texts->addWidget(txtDescription, 1);
    texts->addWidget(lblDescriptionInfo);

    // With this as its parent, the outer layout makes the boxes and buttons children of the widget
    // once the columns are added. That has to happen before the tab order is set, which needs
    // widgets of one window, and before findChild, which finds the tip button only among the
    // children.
    auto *columns = new QHBoxLayout(this);
    columns->setContentsMargins({});
    columns->addLayout(m_keywordColumn, 1);
    columns->addLayout(texts, 1);
    setFocusProxy(txtKeywords);
    setTabOrder(txtKeywords, txtTitle); // the tips come last
    setTabOrder(txtTitle, txtDescription);
    setTabOrder(txtDescription, findChild<QWidget *>(u"cmdKeywordTips"_s));

    ConnectHandler(txtKeywords, &TextBox::Change, this, &Keywords::txtKeywords_Change);
    ConnectHandler(txtTitle, &QLineEdit::textChanged, this, &Keywords::txtTitle_Change);
    ConnectHandler(txtDescription, &TextBox::Change, this, &Keywords::txtDescription_Change);
    // Fills the three hint labels, which start without text. Change is emitted as well, but no
    // host can be connected during construction.
    UpdateStatus();
}

QString Keywords::KeywordLines() const
{
    return txtKeywords->Text();
}

void Keywords::SetKeywords(const QString &sKeywords)
{
    txtKeywords->SetText(sKeywords);
}

QString Keywords::WebSiteTitle() const
{
    return txtTitle->text();
}

void Keywords::SetWebSiteTitle(const QString &sWebSiteTitle)
{
    txtTitle->setText(sWebSiteTitle);
}

QString Keywords::Description() const
{
    return txtDescription->Text();
}

void Keywords::SetDescription(const QString &sDescription)
{
    txtDescription->SetText(sDescription);
}

// Nothing is trimmed here, so a title of one space already counts as content.
bool Keywords::IsEmpty() const
{
    return KeywordLines().isEmpty() && WebSiteTitle().isEmpty() && Description().isEmpty();
}

void Keywords::Clear()
{
    SetKeywords({});
    SetWebSiteTitle({});
    SetDescription({});
}

// Takes over the texts only. The limits stay those of this widget, so a title that was fine in the
// other one can turn red here.
void Keywords::CopyFrom(const Keywords &other)
{
    SetKeywords(other.KeywordLines());
    SetWebSiteTitle(other.WebSiteTitle());
    SetDescription(other.Description());
}

void Keywords::SetMaxTitleChars(int nMaxTitleChars)
{
    m_titleLimit.MaxChars = nMaxTitleChars;
    UpdateStatus();
}

void Keywords::SetMaxTitleWords(int nMaxTitleWords)
{
    m_titleLimit.MaxWords = nMaxTitleWords;
    UpdateStatus();
}

void Keywords::SetMaxDescriptionChars(int nMaxDescriptionChars)
{
    m_descriptionLimit.MaxChars = nMaxDescriptionChars;
    UpdateStatus();
}

void Keywords::SetMaxDescriptionWords(int nMaxDescriptionWords)
{
    m_descriptionLimit.MaxWords = nMaxDescriptionWords;
    UpdateStatus();
}

void Keywords::ApplyLimits()
{
    SetWebSiteTitle(m_titleLimit.Cut(WebSiteTitle()));
    SetDescription(m_descriptionLimit.Cut(Description()));
}

// Starting with the keywords is enough, since their handler goes on to the title and the
// description.
void Keywords::UpdateStatus()
{
    txtKeywords_Change();
}

void Keywords::SetBelowKeywords(QWidget *widget)
{
    m_keywordColumn->addWidget(widget);
}

// Emits Change three times for one edit: once from each of the two handlers it calls and once
// itself. A listener must cope with the repeats. Only a count of exactly 1 takes the singular
// text, so 0 reads "0 keywords/phrases".
void Keywords::txtKeywords_Change()
{
    const auto count = KeywordTexts::Count(KeywordLines());
    lblKeywordCount->setText(count == 1 ? u"Keywords: 1 keyword/phrase"_s
                                        : u"Keywords: %1 keywords/phrases"_s.arg(count));
    txtTitle_Change();
    txtDescription_Change();
    emit Change();
}

void Keywords::txtTitle_Change()
{
    lblTitleInfo->setText(Figures(6800, u"Title: %1 words, %2 characters, %3 keywords"_s, WebSiteTitle()));
    CheckLimit(Title, m_titleLimit, WebSiteTitle(), txtTitle);
    emit Change();
}

void Keywords::txtDescription_Change()
{
    lblDescriptionInfo->setText(
        Figures(6801, u"Description: %1 words, %2 characters, %3 keywords"_s, Description()));
    CheckLimit(DescriptionField, m_descriptionLimit, Description(), txtDescription);
    emit Change();
}

// Always measures against the current keyword lines, which is why both labels go stale when the
// keywords change. Characters are UTF-16 units as QString counts them: "Red shoes" gives 9, and an
// emoji outside the basic plane adds 2.
QString Keywords::Figures(int textNumber, const QString &defaultText, const QString &text) const
{
    const int occurrences = SubmissionTexts::CountKeywordOccurrences(text, KeywordLines());
    return GetLocalizedText(textNumber, defaultText,
                            {{u"%1"_s, QString::number(SubmissionTexts::CountWords(text))},
                             {u"%2"_s, QString::number(text.size())},
                             {u"%3"_s, QString::number(occurrences)}});
}

void Keywords::CheckLimit(Field field, const SubmissionTexts::Limit &limit, const QString &text, QWidget *box)
{
    // A fresh palette sets no colour of its own, so giving it to the box takes away an earlier red
    // and lets the inherited colours through again.
    QPalette colors;
    if (limit.IsExceeded(text)) {
        emit ExceededLimit(field, limit.Kind(), limit.Maximum());
        // Lightness runs from 0 to 255. A white background has 255 and gets plain red; a dark grey
        // of 0x20 in each channel has 32 and gets the paler red, which stays readable there.
        const bool isDark = palette().color(QPalette::Base).lightness() < 128;
        colors.setColor(QPalette::Text, isDark ? QColor(0xff, 0x70, 0x70) : QColor(Qt::red));
    }
    box->setPalette(colors);
}
