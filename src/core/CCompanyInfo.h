#pragma once

#include <QString>

/// The maker's contact record; all its texts stand in one place. Every address is empty in a
/// build without a web site: show no link then.
namespace CCompanyInfo {
QString Company();
QString WebSite(); ///< also the base of the update site
QString Page(const QString &path); ///< of that site; the path begins with "/"
QString RKOpalWebSite();
QString FaqURL();
QString ContactUrl();
QString Address();
QString Phone();
} // namespace CCompanyInfo

namespace CResellerInfo {
bool IsConfigured();
}
