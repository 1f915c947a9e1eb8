#pragma once

#include "core/Definition.h"

/// Of one submission site, by its name or its pack name; without a name, what is said of all sites.
class SiteDefinition : public Definition<DefinitionItems::OfSites> {
public:
    explicit SiteDefinition(const QString &name = {});
};
