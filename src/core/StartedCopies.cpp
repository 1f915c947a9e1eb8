#include "core/StartedCopies.h"

#include "platform/AppInfo.h"
#include "platform/CommonProcs.h"
#include "platform/RegistryKey.h"

using namespace Qt::StringLiterals;

namespace {
const QString Root = u"HKEY_CURRENT_USER"_s;
const QString Key = uR"(Software\Brightfold\Rankora\Opal 3.0)"_s;
const QString Name = u"StartedFrom"_s;
} // namespace

void StartedCopies::Remember()
{
    QStringList folders = Folders();
    const QString own = CommonProcs::GetFolder(AppInfo::ProgramPath(AppInfo::MainProgramFile()));
    if (folders.contains(own))
        return;
    folders += own;
    RegistryKey::SetValue(Root, Key, Name, folders.join(u'\n'));
}

QStringList StartedCopies::Folders()
{
    return RegistryKey::GetValue(Root, Key, Name).split(u'\n', Qt::SkipEmptyParts);
}
