#include "submitter/windows/SubmitterCustomizeTab.h"

#include "controls/Layouts.h"
#include "reports/windows/ReportSettings.h"

#include <QRegularExpression>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

SubmitterCustomizeTab::SubmitterCustomizeTab()
    : m_settings(Named(new ReportSettings(ReportThemes::Submitter), u"ReportSettings"_s))
{
    Named(this, u"picCustomizeTab"_s);
    PageLayout(this)->addWidget(m_settings);
    connect(m_settings, &ReportSettings::SettingsChanged, this, &SubmitterTab::Changed);
}

void SubmitterCustomizeTab::Load(const SubmitterMission &mission)
{
    m_settings->SetTemplateTheme(mission.TemplateTheme);
    m_settings->SetCompanyLogo(mission.CompanyLogo);
    m_settings->SetCompanyName(mission.CompanyName);
    m_settings->SetCompanyWebsite(mission.CompanyWebsite);
}

void SubmitterCustomizeTab::Save(SubmitterMission &mission) const
{
    mission.TemplateTheme = m_settings->TemplateTheme();
    mission.CompanyLogo = m_settings->CompanyLogo();
    mission.CompanyName = m_settings->CompanyName();
    mission.CompanyWebsite = m_settings->CompanyWebsite();
}

std::optional<SubmitterProblem> SubmitterCustomizeTab::Check(const SubmitterPages &)
{
    static const QRegularExpression scheme(u"http:/{0,2}"_s);
    m_settings->SetCompanyWebsite(m_settings->CompanyWebsite().remove(scheme).trimmed());
    return std::nullopt;
}
