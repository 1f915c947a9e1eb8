#include "results/ChangeText.h"

#include "platform/CommonModule.h"

using namespace Qt::StringLiterals;

QString ChangeText(int gain)
{
    return (gain > 0 ? u"+"_s : QString()) + QString::number(gain);
}

QString AtLeastText(int gain)
{
    return QString::number(gain) + u'+';
}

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

QString NoPagesFoundText()
{
    return u"No pages found."_s;
}

QString PerhapsHiddenText()
{
    return u"Perhaps hidden."_s;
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
