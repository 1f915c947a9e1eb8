#pragma once

#include <QString>

/// What the advice rules and their texts work out without knowing a run.
namespace AdviceFunctions {
/// Whether one of the texts between "|" stands in the page. The page comes in upper case.
bool CheckforStringonPage(QStringView page, const QString &texts);
/// The same within one kind of area, such as "Link Text", found by its tags.
bool CheckforStringinArea(const QString &page, const QString &texts, const QString &area);

/// The ratio of a percentage as FixPercent writes it.
double UNFIXPERCENT(const QString &percentage);
/// The ratio as precisely as the report shows it.
double AsShownPercentage(double ratio);
/// At most two decimals.
QString FixDecimals(double value);
/// Halves go to the even neighbour.
QString WholeNumber(double value);

/// Drops the optional block that is open between the text so far and its rest.
void StripOptionalBlock(QString &written, QString &rest);
/// "A, B, and C", in English only.
QString JoinListWithAnd(const QString &list);
bool IsEnglish();
} // namespace AdviceFunctions
