#include "engines/EngineFigures.h"

#include "platform/CommonModule.h"
#include "platform/TextFunctions.h"

#include <QLocale>

using namespace Qt::StringLiterals;

namespace {
const QString Gap(3, u' ');

QString Grouped(const QString &number)
{
    return QLocale().toString(TextFunctions::Val(number), 'f', 0);
}
} // namespace

QString EngineFigures::LinkPopularity(const QString &popularity)
{
    const qsizetype blank = popularity.indexOf(u' ');
    const QString figure = popularity.left(blank);
    if (!TextFunctions::IsNumeric(figure))
        return popularity;
    const QString remark = blank < 0 ? QString() : popularity.mid(blank);
    return Grouped(figure) + remark + Gap + CommonModule::GetLocalizedText(450, u"(Higher is better)"_s);
}

QString EngineFigures::AlexaRating(const QString &rating)
{
    if (!TextFunctions::IsNumeric(rating))
        return rating;
    return Grouped(rating) + Gap + CommonModule::GetLocalizedText(451, u"(Lower is better)"_s);
}
