#include "upload/VisibilityQuestion.h"

#include "platform/CommonModule.h"
#include "platform/Questions.h"

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

VisibilityAnswer AskAboutVisibility()
{
    return VisibilityAnswer(Questions::Ask(
        {.Text = GetLocalizedText(
             9102,
             u"If you remove keywords that have no rankings from your reports, then be aware that your "
             "visibility percentage in the reports will most likely INCREASE.  This new score may not be "
             "quite as meaningful as when calculating from a full set of keywords."_s),
         .Title = GetLocalizedText(9647, u"Remove Non-Ranking Keywords Selected"_s),
         .Buttons = {GetLocalizedText(9648, u"Continue Anyway"_s),
                     GetLocalizedText(9649, u"Continue but hide the Visibility Percent"_s),
                     GetLocalizedText(9650, u"Continue but hide All Visibility Statistics"_s)}}));
}
