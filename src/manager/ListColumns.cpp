/*
 * Supplies captions, widths and date texts for the list columns. Usual values come from a fixed
 * table, while widths set by the user live in UserStore under the number of the field, so every
 * ListColumn of a field shares one width.
 */
#include "manager/ListColumns.h"

#include "core/GlobalModule.h"
#include "platform/DateFormat.h"
#include "platform/DateValue.h"

#include <QLocale>

#include <algorithm>
#include <cmath>

using namespace Qt::StringLiterals;

namespace {
struct Usual {
    ListField Field;
    QStringView Caption;
    float Width;
};

// Widths are in twips, 1440 to the inch: 2850 makes 190 pixels at 96 dpi.
constexpr Usual Usuals[] = {
    {ListField::FileName, u"File Name", 2850},
    {ListField::Domain, u"Domain Name", 2550},
    {ListField::LastModified, u"Last Modified", 2250},
    {ListField::LastRun, u"Last Run", 2250},
    {ListField::Title, u"Title", 2100},
    {ListField::SearchEngine, u"Search Engine", 2250},
    {ListField::Keyword, u"Keyword", 2550},
    {ListField::Type, u"Type", 1800},
    {ListField::Scheduled, u"Scheduled", 2850},
    {ListField::Size, u"Size", 1800},
};

// The field must have a row in Usuals, as the search result is used untested. ListField::Kind has
// none.
const Usual &UsualOf(ListField field)
{
    return *std::ranges::find(Usuals, field, &Usual::Field);
}

QString WidthKey(ListField field)
{
    return u"MissionMgr_ColWidth_%1"_s.arg(int(field));
}
} // namespace

ListColumn ListColumn::Of(ListField field)
{
    return {field, UsualOf(field).Caption.toString()};
}

bool ListColumn::IsSized() const
{
    return !GlobalModule::UserStore.GetText(WidthKey(Field)).isEmpty();
}

double ListColumn::Width() const
{
    return GlobalModule::UserStore.GetValue(WidthKey(Field), UsualOf(Field).Width).toDouble();
}

void ListColumn::SetWidth(double twips) const
{
    GlobalModule::UserStore.SetValue(WidthKey(Field), float(twips));
}

QString ListDateText(double date)
{
    if (date == 0)
        return {};
    const QString day = QLocale().toString(Dates::ToDate(date), Dates::GeneralDateForm());
    return date == std::floor(date) ? day : day + u' ' + GlobalModule::FormatTimeNoSeconds(date);
}

QString ListDateKey(double date)
{
    // Whole minutes padded to 12 digits, so that comparing texts compares numbers: 1.5 days are
    // 129600 seconds, or 000000002160. A letter sorts after the digits, which puts "never" last.
    return date == 0 ? u"never"_s : QString::number(std::llround(date * 86400) / 60).rightJustified(12, u'0');
}
