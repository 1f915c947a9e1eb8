#include "ranking/DeepSearchPreparation.h"

#include "analysis/ModAnalyzer.h"
#include "core/GlobalModule.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"

using namespace Qt::StringLiterals;
using namespace modDeepSearch;
using CommonModule::GetLocalizedText;

namespace {
const QString LineEnd = u"\r\n"_s;

ExportKind KindOf(const QString &keywords)
{
    if (!keywords.contains(u' '))
        return SingleExport;
    return keywords.contains(u'"') ? ExactExport : InexactExport;
}

bool AskAboutExport(const QString &file, Choices &settled)
{
    if (!CommonProcs::FileExists(file))
        return true;
    const int answer = Questions::Ask(
        {.Text = GetLocalizedText(9875, u"%1 already exists!\r\nPlease indicate Overwrite or Append."_s,
                                  {{u"%1"_s, file}}),
         .Title = GetLocalizedText(9876, u"Export File Exists"_s),
         .Picture = Questions::Icon::Question,
         .Buttons = {GetLocalizedText(9877, u"&Overwrite"_s), GetLocalizedText(9878, u"&Append"_s),
                     GetLocalizedText(9879, u"&Cancel Deep Search"_s)},
         .DefaultButton = AppendExport});
    if (answer != OverwriteExport && answer != AppendExport)
        return false;
    settled.Answer = ExportAnswer(answer);
    return true;
}

bool AskAboutQuotes(QString &keywords, Choices &settled)
{
    enum { No = 1, Yes = 2 };
    const bool quoted = keywords.contains(u'"');
    const int answer = Questions::Ask(
        {.Text = quoted
             ? GetLocalizedText(9883,
                                u"The Original Mission Keywords contain some quoted keywords (Exact "
                                "Search).\r\nWould you like to make all searches Non-Exact Searches?"_s)
             : GetLocalizedText(9880,
                                u"The Original Mission Keywords contain no quoted keywords (No Exact "
                                "Searches).\r\nWould you like to make all searches Exact Searches?"_s),
         .Title = quoted ? GetLocalizedText(9884, u"Deep Search Exact Mode"_s)
                         : GetLocalizedText(9881, u"Deep Search Non-Exact Mode"_s),
         .Picture = Questions::Icon::Question,
         .Buttons = {GetLocalizedText(8737, u"&No"_s), GetLocalizedText(8736, u"&Yes"_s),
                     GetLocalizedText(9882, u"Cancel Deep Search"_s)}});
    if (answer != Yes)
        return answer == No;

    QStringList lines = GlobalModule::Split(keywords, LineEnd).mid(1);
    for (QString &line : lines)
        line = quoted ? ModAnalyzer::StripQuotes(line) : u'"' + line + u'"';
    keywords = lines.join(LineEnd);
    settled.Keywords = quoted ? WithoutQuotes : AsEntered;
    return true;
}
} // namespace

namespace DeepSearchPreparation {

MissionChecks::Verdict PrepareDeepSearchExport(MissionChecks::Draft &draft, std::optional<Choices> &settled)
{
    settled.reset();
    QString &keywords = draft.Mission.SearchKeywords;
    Choices choices{.Kind = KindOf(keywords)};
    const QString file = ExportFileName();
    if (draft.Mission.NumTopPages <= 0 || file.isEmpty())
        return {};
    if (!GlobalModule::UnattendedRun && !(AskAboutExport(file, choices) && AskAboutQuotes(keywords, choices)))
        return MissionChecks::Refusal{.Control = u"txtTopPages"_s};
    settled = choices;
    return {};
}

bool HasTopPages(const MissionDataType &mission)
{
    return !mission.PickedEngines.isEmpty()
        && CommonProcs::FileExists(ModAnalyzer::TopPagesFileName(
            mission.PickedEngines.first(), mission.SearchKeywords.section(LineEnd, 0, 0)));
}
} // namespace DeepSearchPreparation
