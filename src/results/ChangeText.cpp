#include "results/ChangeText.h"

#include "platform/CommonModule.h"
#include "platform/TextFunctions.h"

using namespace Qt::StringLiterals;

QString NotAvailableText()
{
    return CommonModule::GetLocalizedText(9383, u"NA"_s);
}

QString FailedText()
{
    return CommonModule::GetLocalizedText(10802, u"Failed"_s);
}

QString SearchFailedText()
{
    return u"Search failed."_s;
}

QString NoMatchesText()
{
    return CommonModule::GetLocalizedText(9352, u"NM"_s);
}

QString NotInFirstText(int count, bool hardBlanks)
{
    return CommonModule::GetLocalizedText(
        9339, u"Not in first %1."_s,
        {{u"%1"_s, QString::number(count)}, {u" "_s, hardBlanks ? u"&nbsp;"_s : u" "_s}});
}

QString GetChangeText(int position, int scanned, bool seenBefore, const LastPosition &last)
{
    // Placeholders tell of competitors by positions below -1; the page itself was not found.
    if (position < -1)
        position = 0;
    if (last.NotInFirst || last.Text == NoMatchesText() || last.Text == NotAvailableText()) {
        if (position > scanned || position <= 0 || (!last.NotInFirst && !seenBefore))
            return NotAvailableText();
        return QString::number(scanned - position + 1) + u'+';
    }
    const int lastPosition = TextFunctions::LeadingInt(last.Text);
    if (position == -1)
        return NotAvailableText();
    if (position == 0) {
        if (lastPosition < 0)
            return NotInFirstText(scanned);
        if (lastPosition == 0)
            return NotAvailableText();
        return u'-' + QString::number(lastPosition > scanned ? scanned + 1 : scanned - lastPosition + 1)
            + u'+';
    }
    const int change = lastPosition - position;
    return (change > 0 ? u"+"_s : QString()) + QString::number(change);
}
