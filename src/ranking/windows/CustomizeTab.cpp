#include "ranking/windows/CustomizeTab.h"

#include "controls/Layouts.h"
#include "reports/windows/ReportSettings.h"

#include <QVBoxLayout>

using namespace Qt::StringLiterals;

CustomizeTab::CustomizeTab()
    : m_settings(Named(new ReportSettings(ReportThemes::Ranking), u"ReportSettings"_s))
{
    PageLayout(this)->addWidget(m_settings);
    connect(m_settings, &ReportSettings::SettingsChanged, this, &MissionTab::Changed);
}

void CustomizeTab::Load(const MissionDataType &mission)
{
    m_settings->SetCompanyName(mission.CompanyName);
    m_settings->SetCompanyWebsite(mission.CompanyWebSite);
    m_settings->SetCompanyLogo(mission.CompanyLogo);
    m_settings->SetSuppressMentionOfRankora(mission.SuppressRankora != 0);
    m_settings->SetSuppressTips(mission.SuppressTips != 0);
    m_settings->SetTemplateTheme(mission.TemplateTheme);
}

void CustomizeTab::Save(MissionDataType &mission) const
{
    mission.CompanyName = m_settings->CompanyName();
    mission.CompanyWebSite = m_settings->CompanyWebsite();
    mission.CompanyLogo = m_settings->CompanyLogo();
    mission.SuppressRankora = m_settings->SuppressMentionOfRankora();
    mission.SuppressTips = m_settings->SuppressTips() ? -1 : 0; // as mission files have it
    mission.TemplateTheme = m_settings->TemplateTheme();
}

bool CustomizeTab::IsCompanyLogoValid()
{
    return m_settings->IsCompanyLogoValid();
}
