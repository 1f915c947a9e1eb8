#include "critic/CriticEngine.h"

#include "core/EngineDefinition.h"
#include "core/GlobalModule.h"
#include "engines/EngineCatalogue.h"
#include "engines/EngineNotices.h"
#include "platform/CommonProcs.h"
#include "platform/TextFunctions.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;
using GlobalModule::CriticSources;
using GlobalModule::EngineDefinitionStore;

bool CriticEngine::CheckForEngineCatalog() const
{
    return EngineSkipsDeepSearch(m_name);
}

bool CriticEngine::HasTopPages() const
{
    return m_name != GenericEngineName() && !CheckForEngineCatalog();
}

QString CriticEngine::DisabledNotice() const
{
    QString notice;
    if (m_name.isEmpty() || !modRankora::IsEngineDisabled(Key({}), &notice))
        return {};
    static const QRegularExpression firstText(u"^(?:<[^>]*>)*(.*?)(?:<[^>]*>|$)"_s,
                                              QRegularExpression::DotMatchesEverythingOption);
    const QString text = firstText.match(notice).captured(1);
    return text.isEmpty() ? notice : text;
}

QStringList CriticEngine::NoiseWords() const
{
    const QString list = CriticSources.GetText(Key(u"NoiseWords")).replace("\r\n"_L1, ","_L1);
    return GlobalModule::Split(list, u","_s).mid(1);
}

int CriticEngine::IgnoredAreas() const
{
    return TextFunctions::LeadingInt(CriticSources.GetText(Key(u"DontAnalyzeAreas")));
}

bool CriticEngine::CountsLinks() const
{
    return !EngineDefinitionStore.GetText(Key(u"PopularityCountStart")).isEmpty();
}

CriticEngine CriticEngine::ForLinkPop()
{
    return CriticEngine(EngineDefinition().Text(u"EngineForLinkPop"));
}

bool CriticEngine::Says(QStringView field) const
{
    return TextFunctions::SameText(GlobalModule::EngineAverages.GetValue(m_name, field.toString()).trimmed(),
                                   u"YES");
}

QString CriticEngine::Key(QStringView item) const
{
    return CommonProcs::MakeSafeName(m_name).append(item);
}
