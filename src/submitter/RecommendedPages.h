#pragma once

#include "submitter/SubmitterPage.h"

/// The domain's pages that the URL Verification Report wants submitted again, ticked, each for
/// the site that feeds the engine which lacks it. Advice for engines that no site feeds any
/// more is dropped for good.
SubmitterPages RecommendedPages(const QString &domain);
