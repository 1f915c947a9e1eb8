#include "core/SiteDefinition.h"

#include "core/GlobalModule.h"
#include "platform/CommonProcs.h"

SiteDefinition::SiteDefinition(const QString &name)
    : Definition(GlobalModule::SubmitterEngineStore, CommonProcs::MakeSafeName(name))
{
}
