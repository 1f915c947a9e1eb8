#include "submitter/SubmitterTexts.h"

#include "platform/CommonModule.h"
#include "platform/Localisation.h"

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

QString SubmitterTexts::HomePage()
{
    return GetLocalizedText(12058, u"<home page>"_s);
}

QString SubmitterTexts::BestCategory()
{
    return GetLocalizedText(12057, u"<Select best category>"_s);
}

QString SubmitterTexts::NoSites()
{
    return u"No site for automated submissions is installed, so the Submitter cannot send pages by itself. "
           "Use its Guided Submissions instead: you submit by hand, and it keeps your texts and dates."_s;
}

QString SubmitterTexts::NoSitesTitle()
{
    return u"No Submission Sites"_s;
}

QString SubmitterTexts::MissionFileFilter()
{
    return GetLocalizedText(9672, u"Submitter Mission Files (*.smis)|*.smis"_s);
}

QString SubmitterTexts::Listed(const QStringList &names)
{
    constexpr int ListSeparator = 12;
    return names.join(Localisation::GetLocaleText(ListSeparator) + u' ');
}
