#pragma once

#include <QString>

// How a rank has changed

QString ChangeText(int gain); ///< "+7" for a page that moved up
QString AtLeastText(int gain); ///< "21+" for one that came from beyond the listings scanned

// What stands in the place of a rank

QString NotAvailableText(); ///< "NA"
QString FailedText(); ///< "Failed"
QString SearchFailedText(); ///< the same in the place of an address
QString NoPagesFoundText(); ///< in the place of an address, too
QString PerhapsHiddenText(); ///< the same, where the engine need not have told the address
QString NoMatchesText(); ///< "NM": the engine had no records
/// "Not in first 30."; with hard blanks, for narrow columns.
QString NotInFirstText(int count, bool hardBlanks = true);
