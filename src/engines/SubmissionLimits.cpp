#include "engines/SubmissionLimits.h"

#include "core/EngineDefinition.h"
#include "core/GlobalModule.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/TextFunctions.h"

#include <algorithm>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {
constexpr int UsualLimits[] = {1, 2, 3, 4, 5, 10, 15, 20, 25, 50, 100};

QString CustomLimitKey(const QString &engine)
{
    return CommonProcs::MakeSafeName(engine) + "SubmitLimit"_L1;
}
} // namespace

namespace SubmissionLimits {

int Recommended(const QString &engine)
{
    const QString limit = GlobalModule::GetEngineMaxPages(CommonProcs::MakeSafeName(engine));
    return TextFunctions::IsNumeric(limit) ? TextFunctions::LeadingInt(limit) : 40;
}

std::optional<int> Custom(const QString &engine)
{
    const QString limit = GlobalModule::UserStore.GetText(CustomLimitKey(engine));
    if (!TextFunctions::IsNumeric(limit))
        return std::nullopt;
    return TextFunctions::LeadingInt(limit);
}

void SetCustom(const QString &engine, std::optional<int> limit)
{
    if (limit)
        GlobalModule::UserStore.SetValue(CustomLimitKey(engine), QString::number(*limit));
    else
        GlobalModule::UserStore.DeleteValue(CustomLimitKey(engine));
}

std::optional<int> ReadLimit(const QString &text)
{
    const int limit = TextFunctions::LeadingInt(text);
    if (!TextFunctions::IsNumeric(text) || text.size() > 4 || limit <= 0)
        return std::nullopt;
    return limit;
}

bool IsSubmitterEngine(const QString &name)
{
    const QStringList sites =
        CommonProcs::Tokens(GlobalModule::SubmitterEngineStore.GetText(GlobalModule::EngineListKey), u","_s);
    const QString packName = CommonProcs::MakeSafeName(name);
    const QStringList feeding = EngineDefinition(packName).Text(u"SubmitterName").split(u"\r\n"_s);
    return std::any_of(sites.begin(), sites.end(), [&](const QString &site) {
        return !site.isEmpty() && (CommonProcs::MakeSafeName(site) == packName || feeding.contains(site));
    });
}

Choices::Choices(const QString &engine)
{
    for (const int limit : UsualLimits)
        m_entries.append({limit, Plain});
    m_current = Place(SubmissionLimits::Recommended(engine), RecommendedEntry);
    if (const std::optional<int> custom = Custom(engine))
        m_current = Place(*custom, CustomEntry);
}

int Choices::Place(int limit, EntryKind kind)
{
    const auto place = std::find_if(m_entries.begin(), m_entries.end(),
                                    [limit](const Entry &entry) { return entry.Limit >= limit; });
    const auto index = int(place - m_entries.begin());
    if (place == m_entries.end() || place->Limit > limit)
        m_entries.insert(index, {limit, kind});
    else if (kind == RecommendedEntry)
        place->Kind = kind;
    return index;
}

QStringList Choices::Texts() const
{
    QStringList texts;
    for (const Entry &entry : m_entries) {
        const auto usual = std::find(std::begin(UsualLimits), std::end(UsualLimits), entry.Limit);
        const QString number = QString::number(entry.Limit);
        if (entry.Kind == RecommendedEntry)
            texts.append(number + u' ' + GetLocalizedText(447, u"(Recommended!)"_s));
        else if (entry.Kind == CustomEntry)
            texts.append(number + u' ' + GetLocalizedText(448, u"(Custom)"_s));
        else
            texts.append(GetLocalizedText(402 + int(usual - std::begin(UsualLimits)), number));
    }
    if (!texts.isEmpty())
        texts.append(GetLocalizedText(449, u"Custom..."_s));
    return texts;
}
} // namespace SubmissionLimits
