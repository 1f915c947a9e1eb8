#include "scheduler/windows/PairOption.h"

#include "controls/Boxes.h"
#include "controls/Layouts.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/ConnectHandler.h"
#include "platform/Profile.h"
#include "platform/TextFunctions.h"
#include "scheduler/windows/InvalidField.h"

#include <QCheckBox>
#include <QLabel>
#include <QLineEdit>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;
using TextFunctions::LeadingInt;

namespace {
QLineEdit *NumberBox(const QString &name)
{
    QLineEdit *box = FitToDigits(Named(new QLineEdit, name), 2);
    box->setMaxLength(2);
    return box;
}

QLabel *Label(const PairOption::Caption &caption, QWidget *field)
{
    return Named(LabelFor(field, caption.Text), caption.Name, caption.Number);
}
} // namespace

PairOption::PairOption(const Form &form)
    : m_form(form)
    , m_box(Named(new QCheckBox(form.Box.Text), form.Box.Name, form.Box.Number))
    , m_first(NumberBox(form.First.Name))
    , m_second(NumberBox(form.Second.Name))
{
    const QList<QWidget *> sentence{Label(form.Before, m_first), m_first, Label(form.Between, m_second),
                                    m_second, Label(form.After, m_second)};
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->addWidget(m_box);
    layout->addLayout(SentenceRow(sentence, TextIndent()));
    EnableWith(m_box, sentence);
    ConnectHandler(m_box, &QCheckBox::toggled, this, &PairOption::Toggled);
    for (QLineEdit *field : {m_first, m_second})
        ConnectHandler(field, &QLineEdit::textChanged, this, &PairOption::TellChange);
}

std::optional<QString> PairOption::Arguments() const
{
    const QString first = m_first->text().trimmed();
    const QString second = m_second->text().trimmed();
    if (!m_box->isChecked() || first.isEmpty() || second.isEmpty())
        return std::nullopt;
    return first + u',' + second;
}

void PairOption::TellChange()
{
    if (!m_setting && std::exchange(m_told, Arguments()) != Arguments())
        emit Changed();
}

void PairOption::Set(bool on, const QString &first, const QString &second)
{
    m_setting = true;
    SetWholeText(m_first, first);
    SetWholeText(m_second, second);
    m_box->setChecked(on);
    m_setting = false;
    TellChange();
}

void PairOption::Toggled(bool on)
{
    const auto orUsual = [on](const QLineEdit *field, const QString &usual) {
        return on && field->text().isEmpty() ? usual : field->text();
    };
    Set(on, orUsual(m_first, m_form.Token.UsualFirst), orUsual(m_second, m_form.Token.UsualSecond));
}

void PairOption::Offer(bool on)
{
    if (isEnabled())
        return; // the user may have decided otherwise since the first mission
    setEnabled(true);
    m_box->setChecked(on);
}

void PairOption::Withdraw()
{
    Set(false, {}, {});
    setEnabled(false);
}

void PairOption::Load(const Profile &store, const QString &section, const std::optional<QString> &inLine)
{
    if (!isEnabled())
        return;
    const PairToken &keys = m_form.Token;
    const QStringList numbers = inLine.value_or(QString()).split(u',');
    Set(CommonProcs::TextToBoolean(store.Get(section, keys.OnKey, QString::number(inLine.has_value()))),
        store.Get(section, keys.FirstKey, numbers.value(0)),
        store.Get(section, keys.SecondKey, numbers.value(1)));
}

void PairOption::Save(Profile &store, const QString &section) const
{
    store.Set(section, m_form.Token.OnKey, QString::number(m_box->isChecked()));
    store.Set(section, m_form.Token.FirstKey, m_first->text());
    store.Set(section, m_form.Token.SecondKey, m_second->text());
}

bool PairOption::Validate()
{
    if (!m_box->isChecked()) {
        Set(false, {}, {});
        return true;
    }
    const std::pair<QLineEdit *, const Field &> fields[] = {{m_first, m_form.First},
                                                            {m_second, m_form.Second}};
    for (const auto &[box, field] : {fields[1], fields[0]})
        if (box->text().isEmpty())
            return ReportInvalidField(box, field.Missing, GetLocalizedText(10916, u"Missing Fields"_s));
    for (const auto &[box, field] : fields)
        if (!TextFunctions::IsNumeric(box->text()) || LeadingInt(box->text()) < field.Least)
            return ReportInvalidField(box, field.Invalid, GetLocalizedText(10922, u"Invalid Value"_s));

    int first = LeadingInt(m_first->text());
    int second = LeadingInt(m_second->text());
    if (m_form.IsRange && first > second)
        std::swap(first, second);
    Set(true, QString::number(first), QString::number(second));
    return true;
}
