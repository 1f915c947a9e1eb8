#include "missions/windows/MissionTab.h"

#include "core/windows/Validate.h"
#include "platform/CommonProcs.h"
#include "platform/DateFormat.h"
#include "platform/TextFunctions.h"
#include "platform/windows/Localisation.h"

#include <QCheckBox>
#include <QLineEdit>

using namespace Qt::StringLiterals;

namespace {
QString ShortDate(double date)
{
    return date == 0 ? QString() : Dates::Format(date, u"Short Date"_s);
}

void FitToDigits(QLineEdit *box, int digits)
{
    constexpr int Margins = 3;
    box->setFixedWidth((digits + Margins) * box->fontMetrics().horizontalAdvance(u'0'));
}
} // namespace

void MissionTab::Load(const MissionDataType &mission)
{
    for (const auto &[box, field] : std::as_const(m_switches))
        box->setChecked(mission.*field != 0);
    for (const auto &[box, field] : std::as_const(m_texts))
        SetWholeText(box, mission.*field);
    for (const auto &[box, field] : std::as_const(m_numbers))
        SetWholeText(box, QString::number(mission.*field));
    for (const auto &[box, field] : std::as_const(m_dates))
        SetWholeText(box, ShortDate(mission.*field));
}

void MissionTab::Save(MissionDataType &mission) const
{
    for (const auto &[box, field] : m_switches)
        mission.*field = box->isChecked();
    for (const auto &[box, field] : m_texts)
        mission.*field = box->text();
    for (const auto &[box, field] : m_numbers)
        mission.*field = TextFunctions::LeadingInt(box->text());
    for (const auto &[box, field] : m_dates)
        mission.*field = CommonProcs::TextToDate(box->text());
}

void MissionTab::SetWholeText(QLineEdit *box, const QString &text)
{
    if (text == box->text())
        return;
    if (text.size() > box->maxLength())
        box->setMaxLength(int(text.size()));
    box->setText(text);
}

QCheckBox *MissionTab::AddCheckBox(const QString &name, const QString &caption, int textNumber,
                                   int MissionDataType::*field)
{
    auto *box = Named(new QCheckBox(caption), name, textNumber);
    connect(box, &QCheckBox::toggled, this, &MissionTab::Changed);
    m_switches.append({box, field});
    return box;
}

QLineEdit *MissionTab::AddTextBox(const QString &name, QString MissionDataType::*field, int maximumLength)
{
    QLineEdit *box = NewBox(name, maximumLength);
    m_texts.append({box, field});
    return box;
}

QLineEdit *MissionTab::AddNumberBox(const QString &name, int MissionDataType::*field, int digits)
{
    QLineEdit *box = NewBox(name, digits);
    Validate::SetValidationMethod(box, u"[NUM]"_s);
    FitToDigits(box, 3);
    box->setAlignment(Qt::AlignRight);
    m_numbers.append({box, field});
    return box;
}

QLineEdit *MissionTab::AddDateBox(const QString &name, double MissionDataType::*field)
{
    // In some countries a short date has more than ten characters.
    const int length = qMax(10, int(ShortDate(Dates::FromDate({2000, 12, 28})).size()));
    QLineEdit *box = NewBox(name, length);
    FitToDigits(box, length);
    m_dates.append({box, field});
    return box;
}

QLineEdit *MissionTab::NewBox(const QString &name, int maximumLength)
{
    auto *box = Named(new QLineEdit, name);
    if (maximumLength > 0)
        box->setMaxLength(maximumLength);
    connect(box, &QLineEdit::textChanged, this, &MissionTab::Changed);
    return box;
}
