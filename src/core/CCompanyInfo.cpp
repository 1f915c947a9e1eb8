/*
 * Builds each page address from the one base that SystemSettings supplies, so an empty base makes
 * all of them empty; Address and Phone answer empty texts.
 */
#include "core/CCompanyInfo.h"

#include "platform/SettingsFile.h"
#include "platform/SystemSettings.h"

using namespace Qt::StringLiterals;

QString CCompanyInfo::Company()
{
    return u"Brightfold"_s;
}

QString CCompanyInfo::WebSite()
{
    return SystemSettings::WebSite();
}

QString CCompanyInfo::Page(const QString &path)
{
    // Without this test an empty base would leave a bare path such as /faq/.
    return WebSite().isEmpty() ? QString() : WebSite() + path;
}

QString CCompanyInfo::RKOpalWebSite()
{
    return Page(u"/rankora/"_s);
}

QString CCompanyInfo::FaqURL()
{
    return Page(u"/faq/"_s);
}

QString CCompanyInfo::ContactUrl()
{
    return Page(u"/contact/"_s);
}

QString CCompanyInfo::Address()
{
    return {};
}

QString CCompanyInfo::Phone()
{
    return {};
}

bool CResellerInfo::IsConfigured()
{
    return !SettingsFile::Read(u"DEALER", u"Company").isEmpty();
}
