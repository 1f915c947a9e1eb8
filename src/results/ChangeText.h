#pragma once

#include <QString>

/// How a position is compared with the previous run.
struct LastPosition {
    QString Text;
    bool NotInFirst = false; ///< the text says how many listings were looked through
};

/// "+7" for a page that moved up, "21+" where one side lies beyond the listings scanned.
/// `seenBefore` tells whether the previous run searched for the pair at all.
QString GetChangeText(int position, int scanned, bool seenBefore, const LastPosition &last);

// What stands in the place of a rank

QString NotAvailableText(); ///< "NA"
QString FailedText(); ///< "Failed"
QString SearchFailedText(); ///< the same in the place of an address
QString NoMatchesText(); ///< "NM": the engine had no records
/// "Not in first 30."; with hard blanks, for narrow columns.
QString NotInFirstText(int count, bool hardBlanks = true);
