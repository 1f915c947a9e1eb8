#include "spider/windows/SpiderURL.h"

#include "controls/frmAbort.h"
#include "platform/CommonModule.h"
#include "spider/CSpider.h"

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

SpiderOutcome SpiderURL(CSpider &spider, const QString &sURL, int nDepth)
{
    frmAbort dialog;
    const auto crawl = [&] { return spider.Run(sURL, nDepth, [&] { return dialog.Cancelled(); }); };
    const bool complete =
        dialog.RunForm(GetLocalizedText(6500, u"Spidering links at %1."_s, {{u"%1"_s, sURL}}),
                       GetLocalizedText(6501, u"Spidering URL"_s), crawl);
    if (dialog.Cancelled())
        return SpiderOutcome::Cancelled;
    return complete ? SpiderOutcome::Complete : SpiderOutcome::SomePagesFailed;
}
