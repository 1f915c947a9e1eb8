#include "submitter/windows/GuidedAssistantPage.h"

#include "controls/FocusWatch.h"
#include "controls/Layouts.h"
#include "controls/TextBox.h"
#include "download/PageHead.h"
#include "keywords/windows/Keywords.h"
#include "platform/AppInfo.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/ConnectHandler.h"
#include "platform/DateFormat.h"
#include "platform/Questions.h"
#include "submitter/GuidedEngines.h"

#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QVBoxLayout>

#include <cmath>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;
using Questions::Icon;

namespace {
/// 0 for a text that names no day.
double DayOf(const QString &text)
{
    return std::trunc(CommonProcs::TextToDate(text));
}

QString AboutPage(int textNumber, const QString &text, const QString &url)
{
    return GetLocalizedText(textNumber, text, {{u"%1"_s, AppInfo::ProductName()}, {u"%2"_s, url}});
}

void SetLimits(Keywords *keywords, SubmissionTexts::Limit title, SubmissionTexts::Limit description)
{
    keywords->SetMaxTitleChars(title.MaxChars);
    keywords->SetMaxTitleWords(title.MaxWords);
    keywords->SetMaxDescriptionChars(description.MaxChars);
    keywords->SetMaxDescriptionWords(description.MaxWords);
}
} // namespace

GuidedAssistantPage::GuidedAssistantPage(QWidget *parent)
    : QWidget(parent)
    , lblEngine(Named(new QLabel, u"lblEngine"_s))
    , txtFirstSubmitDate(Named(new QLineEdit, u"txtFirstSubmitDate"_s))
    , txtLastSubmitDate(Named(new QLineEdit, u"txtLastSubmitDate"_s))
    , KeywordsGuided(Named(new Keywords, u"KeywordsGuided"_s))
    , txtComments(Named(new TextBox, u"txtComments"_s))
{
    QFont heading = lblEngine->font();
    heading.setBold(true);
    lblEngine->setFont(heading);
    lblEngine->setTextFormat(Qt::PlainText);
    lblEngine->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred); // a long name widens nothing
    auto *cmdAutoFill = Named(new QPushButton(u"&Auto-Fill..."_s), u"cmdAutoFill"_s);

    auto *dates = new QHBoxLayout;
    const auto addDate = [&](QLineEdit *box, const QString &labelName, const QString &caption) {
        box->setFixedWidth(fontMetrics().horizontalAdvance(u"00/00/000000"_s) + 12);
        dates->addWidget(Named(LabelFor(box, caption), labelName));
        dates->addWidget(box);
        dates->addSpacing(12);
        ConnectHandler(new FocusWatch(box), &FocusWatch::LostFocus, this, [this, box] { ValidateDate(box); });
    };
    addDate(txtFirstSubmitDate, u"lblFirstSubmitDate"_s, u"First submission date:"_s);
    addDate(txtLastSubmitDate, u"lblLastSubmitDate"_s, u"Last submission date:"_s);
    dates->addStretch();
    dates->addWidget(cmdAutoFill);
    KeywordsGuided->SetBelowKeywords(BuildComments());

    auto *layout = new QVBoxLayout(this);
    layout->addWidget(lblEngine);
    layout->addLayout(dates);
    layout->addWidget(KeywordsGuided, 1);
    setTabOrder(KeywordsGuided->DescriptionControl(), txtComments);

    connect(cmdAutoFill, &QPushButton::clicked, this, &GuidedAssistantPage::AutoFillRequested);
    ConnectHandler(KeywordsGuided, &Keywords::ExceededLimit, this,
                   &GuidedAssistantPage::KeywordsGuided_ExceededLimit);
}

QWidget *GuidedAssistantPage::BuildComments()
{
    auto *picComments = Named(new QWidget, u"picComments"_s);
    txtComments->setFixedHeight(3 * fontMetrics().lineSpacing() + 12);
    auto *layout = new QVBoxLayout(picComments);
    layout->setContentsMargins({});
    layout->addWidget(Named(LabelAbove(txtComments, u"Comments:"_s), u"lblComments"_s));
    layout->addWidget(txtComments);
    return picComments;
}

void GuidedAssistantPage::SetEditable(bool editable)
{
    for (QWidget *control : findChildren<QWidget *>(Qt::FindDirectChildrenOnly))
        control->setEnabled(editable || control == lblEngine);
}

void GuidedAssistantPage::Show(const GuidedEngine &engine, const GuidedValues &values)
{
    lblEngine->setText(engine.Name.isEmpty() ? u"Add an engine on \"2. Choose Site\" first."_s : engine.Name);
    txtFirstSubmitDate->setText(DateText(values.FirstSubmitDate));
    txtLastSubmitDate->setText(DateText(values.LastSubmitDate));
    txtComments->SetText(values.Comments);

    // The note on limits answers the user's writing, and no half-changed control.
    const QSignalBlocker quiet(KeywordsGuided);
    KeywordsGuided->SetKeywords(values.Keywords);
    KeywordsGuided->SetWebSiteTitle(values.WebSiteTitle);
    KeywordsGuided->SetDescription(values.Description);
    SetLimits(KeywordsGuided, engine.TitleLimit, engine.DescriptionLimit);

    m_taken = values;
    m_taken = Entered(); // the boxes have their own form of dates and line ends
}

std::optional<GuidedValues> GuidedAssistantPage::TakeChanges()
{
    const GuidedValues entered = Entered();
    return std::exchange(m_taken, entered) == entered ? std::nullopt : std::optional(entered);
}

QString GuidedAssistantPage::DateText(double date)
{
    return date == 0 ? QString() : Dates::Format(date, u"General Date"_s);
}

GuidedValues GuidedAssistantPage::Entered() const
{
    return {.LastSubmitDate = AcceptableDate(txtLastSubmitDate).value_or(m_taken.LastSubmitDate),
            .FirstSubmitDate = AcceptableDate(txtFirstSubmitDate).value_or(m_taken.FirstSubmitDate),
            .Keywords = KeywordsGuided->KeywordLines(),
            .WebSiteTitle = KeywordsGuided->WebSiteTitle(),
            .Description = KeywordsGuided->Description(),
            .Comments = txtComments->Text()};
}

std::optional<double> GuidedAssistantPage::AcceptableDate(const QLineEdit *box) const
{
    if (box->text().trimmed().isEmpty())
        return 0;
    const double day = DayOf(box->text());
    if (day == 0 || (box == txtLastSubmitDate && day > Dates::Today()))
        return {};
    return day;
}

void GuidedAssistantPage::ValidateDate(QLineEdit *box)
{
    if (const std::optional<double> day = AcceptableDate(box)) {
        box->setText(DateText(*day));
        emit DateAccepted();
        return;
    }
    emit DateRefused();
    box->setFocus();
    Questions::Tell(DayOf(box->text()) == 0
                        ? GetLocalizedText(11433, u"Please enter a valid date."_s)
                        : GetLocalizedText(11435, u"Please enter a date that is not in the future."_s),
                    GetLocalizedText(11434, u"Date"_s), Icon::Warning);
}

bool GuidedAssistantPage::ConfirmAutoFill(const QString &url) const
{
    const GuidedValues entered = Entered();
    const bool isEmpty = (entered.Keywords + entered.WebSiteTitle + entered.Description).trimmed().isEmpty();
    const QString question = isEmpty
        ? AboutPage(11404,
                    u"%1 will now retrieve the Web site title, Meta Tag keywords, and Meta Tag description "
                    "found at %2.  Continue?"_s,
                    url)
        : AboutPage(11406,
                    u"%1 will now retrieve the Web site title, Meta Tag keywords, and Meta Tag description "
                    "found at %2. The existing data you have entered on this tab will be overwritten.  "
                    "Continue?"_s,
                    url);
    return Questions::Confirm(question, GetLocalizedText(11405, u"Auto Fill Data"_s), Icon::Warning, isEmpty);
}

void GuidedAssistantPage::AutoFill(const PageHead &head, const QString &url)
{
    const QPointer<Keywords> keywords(KeywordsGuided); // events run in every note
    const auto fill = [&](const QString &text, void (Keywords::*set)(const QString &), int noteNumber,
                          const QString &note, int titleNumber, const QString &title) {
        if (text.isEmpty())
            Questions::Tell(AboutPage(noteNumber, note, url), GetLocalizedText(titleNumber, title),
                            Icon::Warning);
        else if (keywords)
            (keywords->*set)(text);
    };
    fill(head.Title, &Keywords::SetWebSiteTitle, 11408, u"%1 was unable to find a Title tag at %2."_s, 11409,
         u"No Title Tag"_s);
    fill(head.Description, &Keywords::SetDescription, 11410,
         u"%1 was unable to find a Meta Description tag at %2."_s, 11411, u"No Description Tag"_s);
    fill(head.Keywords, &Keywords::SetKeywords, 11412, u"%1 was unable to find a Meta Keywords tag at %2."_s,
         11413, u"No Keywords Tag"_s);
}

void GuidedAssistantPage::KeywordsGuided_ExceededLimit(int LimitField, int LimitType, int nMaxAllowed)
{
    if (std::exchange(m_bWarnedGuidedLimit, true))
        return;
    // By Keywords::Field, then by the kind of limit
    static const std::pair<int, QString> notes[2][2] = {
        {{11426, u"Caution: You've exceeded the recommended limit of %1 characters for the Title."_s},
         {11427, u"Caution: You've exceeded the recommended limit of %1 words for the Title."_s}},
        {{11424, u"Caution: You've exceeded the recommended limit of %1 characters for the Description."_s},
         {11425, u"Caution: You've exceeded the recommended limit of %1 words for the Description."_s}},
    };
    const auto &[number, text] = notes[LimitField][LimitType];
    Questions::Tell(GetLocalizedText(number, text, {{u"%1"_s, QString::number(nMaxAllowed)}}),
                    GetLocalizedText(11428, u"Limit Exceeded"_s));
}
