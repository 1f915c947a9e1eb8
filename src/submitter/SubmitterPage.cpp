#include "submitter/SubmitterPage.h"

#include "core/GlobalModule.h"
#include "engines/RuleLines.h"
#include "platform/CommonModule.h"
#include "platform/DateFormat.h"
#include "platform/TextFunctions.h"
#include "submitter/SubmitterHistory.h"

using namespace Qt::StringLiterals;

namespace {
constexpr qint32 FullUrlBit = 1;
constexpr qint32 NotApplicableBits = -32768;
constexpr QLatin1StringView FullUrlMark("{@Domain}");
} // namespace

qint32 SubmitterPage::ItemData() const
{
    return (IsFullUrl ? FullUrlBit : 0) | (NotApplicable ? NotApplicableBits : 0);
}

void SubmitterPage::SetItemData(qint32 itemData)
{
    IsFullUrl = itemData & FullUrlBit;
    NotApplicable = itemData & NotApplicableBits;
}

QString SubmitterPage::RowText() const
{
    const QStringList parts{IsFullUrl ? FullUrlMark + Page : Page, Engine, QString::number(Selected),
                            QString::number(NotApplicable)};
    return parts.join(RuleLines::Separator);
}

SubmitterPage SubmitterPage::FromRowText(const QString &text)
{
    const QStringList parts = text.split(RuleLines::Separator);
    const bool isFullUrl = text.startsWith(FullUrlMark);
    return {.Page = parts.first().mid(isFullUrl ? FullUrlMark.size() : 0),
            .Engine = parts.value(1),
            .Selected = TextFunctions::Val(parts.value(2)) > 0,
            .IsFullUrl = isFullUrl,
            .NotApplicable = TextFunctions::Val(parts.value(3)) > 0};
}

QString SubmitterPage::BuildPageUrl(const QString &domain, bool withScheme) const
{
    const QString url = IsFullUrl ? Page : domain + u'/' + Page;
    return withScheme ? GlobalModule::EnsureHttpPrefix(url) : url;
}

double SubmitterPage::LastSubmitted(const QString &domain) const
{
    return NotApplicable ? 0 : SubmitterHistory::LastSubmitted(Engine, BuildPageUrl(domain));
}

QString SubmitterPage::GetLastSubmittedText(const QString &domain) const
{
    if (NotApplicable)
        return CommonModule::GetLocalizedText(12061, u"<N/A>"_s);
    const double date = LastSubmitted(domain);
    return date == 0 ? CommonModule::GetLocalizedText(12062, u"<None>"_s)
                     : Dates::Format(date, u"General Date"_s);
}

QStringList ListedEngines(const SubmitterPages &rows)
{
    QStringList engines;
    for (const SubmitterPage &row : rows) {
        if (!engines.contains(row.Engine, Qt::CaseInsensitive))
            engines += row.Engine;
    }
    return engines;
}

QStringList SelectedEngines(const SubmitterPages &rows)
{
    SubmitterPages ticked;
    std::ranges::copy_if(rows, std::back_inserter(ticked), &SubmitterPage::Selected);
    return ListedEngines(ticked);
}
