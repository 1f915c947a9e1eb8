#include "shell/windows/MissionKinds.h"

#include "builder/windows/frmGenerator.h"
#include "missions/windows/MissionForm.h"
#include "submitter/windows/frmSubmitter.h"
#include "upload/windows/frmUploadManager.h"
#include "platform/AppInfo.h"
#include "platform/CommonModule.h"

#include <algorithm>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {
template <class Window> MissionToolWindow *Make()
{
    return new Window;
}

template <class Test> const MissionKind *Find(Test test)
{
    const QList<MissionKind> &kinds = MissionKinds::All();
    const auto found = std::find_if(kinds.begin(), kinds.end(), test);
    return found == kinds.end() ? nullptr : &*found;
}
} // namespace

namespace MissionKinds {

const QList<MissionKind> &All()
{
    static const QList<MissionKind> kinds{
        {MissionType::Ranking, u"Zevazezu"_s, u"mis"_s,
         GetLocalizedText(4607, u"Zevazezu Mission Files (*.mis)|*.mis"_s),
         GetLocalizedText(
             4600,
             u"Use the Zevazezu to save hours of time by automating dozens of searches to see how "
             "well your pages rank for the keywords that people might search on to find you.  "
             "Knowing how you're currently positioned is a key step before taking action to "
             "improve your rankings."_s),
         &MissionForm::staticMetaObject, Make<MissionForm>},
        {MissionType::PageBuilder, u"Page Builder"_s, u"gmis"_s,
         GetLocalizedText(4948, u"Page Builder Mission Files (*.gmis)|*.gmis"_s),
         GetLocalizedText(
             4601,
             u"The next step is to generate optimized pages which target keywords and phrases that "
             "apply to your Web site's content.  Creating pages that score high against millions "
             "of other search engine pages has traditionally been both difficult and time "
             "consuming."_s),
         &frmGenerator::staticMetaObject, Make<frmGenerator>, false},
        {MissionType::UploadManager, u"Upload Manager"_s, u"umis"_s,
         GetLocalizedText(9688, u"Upload Mission Files (*.umis)|*.umis"_s),
         GetLocalizedText(4603, u"Once your pages are ready, %1 can upload the changed pages to your site."_s,
                          {{u"%1"_s, AppInfo::ProductName()}}),
         &frmUploadManager::staticMetaObject, Make<frmUploadManager>},
        {MissionType::Submitter, u"Submitter"_s, u"smis"_s,
         GetLocalizedText(9672, u"Submitter Mission Files (*.smis)|*.smis"_s),
         u"Once you've uploaded your optimized Web pages, the Submitter helps you to submit them by hand. Sites for automated submissions are not included."_s,
         &frmSubmitter::staticMetaObject, Make<frmSubmitter>},
    };
    return kinds;
}

const MissionKind &Of(MissionType type)
{
    return *Find([type](const MissionKind &kind) { return kind.Type == type; });
}

const MissionKind *OfFile(const QString &path)
{
    return Find(
        [&](const MissionKind &kind) { return path.endsWith(u'.' + kind.Extension, Qt::CaseInsensitive); });
}

const MissionKind *OfWindow(const QWidget *window)
{
    return Find([window](const MissionKind &kind) { return kind.WindowClass->cast(window) != nullptr; });
}

QString Filter()
{
    QString filter;
    for (const MissionKind &kind : All())
        filter += kind.Filter + u'|';
    return filter + GetLocalizedText(2519, u"All Files"_s) + u" (*.*)|*.*"_s;
}
} // namespace MissionKinds
