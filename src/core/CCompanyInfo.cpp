#include "core/CCompanyInfo.h"

#include "platform/SettingsFile.h"

using namespace Qt::StringLiterals;

QString CCompanyInfo::Company()
{
    return u"Brightfold"_s;
}

QString CCompanyInfo::WebSite()
{
    return u"http://www.brightfold.example"_s;
}

QString CCompanyInfo::RKOpalWebSite()
{
    return WebSite() + u"/rankora/"_s;
}

QString CCompanyInfo::FaqURL()
{
    return WebSite() + u"/faq/"_s;
}

QString CCompanyInfo::ContactUrl()
{
    return WebSite() + u"/contact/"_s;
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
