#pragma once

#include <QString>

/// The maker's contact record; all its texts stand in one place.
namespace CCompanyInfo {
QString Company();
QString WebSite(); ///< also the base of the update site
QString RKOpalWebSite();
QString FaqURL();
QString ContactUrl();
QString Address();
QString Phone();
} // namespace CCompanyInfo

namespace CResellerInfo {
bool IsConfigured();
}
