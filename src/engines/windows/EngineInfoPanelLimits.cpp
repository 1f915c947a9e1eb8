#include "engines/windows/EngineInfoPanel.h"

#include "controls/LinkLabel.h"
#include "core/GlobalModule.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/windows/CommonProcs.h"

#include <QApplication>
#include <QCheckBox>
#include <QComboBox>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {
bool AskToRestoreLimits(int textNumber, const QString &question)
{
    return Questions::Confirm(GetLocalizedText(textNumber, question),
                              GetLocalizedText(416, u"Restore Default Limits"_s));
}
} // namespace

void EngineInfoPanel::FillSubmissionLimits()
{
    if (!m_limitVisible)
        return;
    const EngineCatalogue::Engine engine = m_catalogue.Find(m_currentEngine);
    const bool isSite = engine && SubmissionLimits::IsSubmitterEngine(m_currentEngine);
    m_limits = isSite ? SubmissionLimits::Choices(m_currentEngine) : SubmissionLimits::Choices();
    {
        const QSignalBlocker quiet(cboSubmissionLimit);
        cboSubmissionLimit->clear();
        cboSubmissionLimit->addItems(m_limits.Texts());
        cboSubmissionLimit->setCurrentIndex(m_limits.Current());
    }
    lblInfoSubmitLimit->SetText(isSite       ? m_limits.Texts().at(m_limits.Current())
                                    : engine ? GetLocalizedText(444, u"<Not Applicable>"_s)
                                             : GetLocalizedText(446, u"<Unknown>"_s));
    const bool isChoice = isSite && m_allowCustomLimits;
    cboSubmissionLimit->setVisible(isChoice);
    lblInfoSubmitLimit->setVisible(!isChoice);
}

void EngineInfoPanel::cboSubmissionLimit_Click(int index)
{
    std::optional<int> limit;
    if (m_limits.IsCustomItem(index))
        limit = AskForLimit();
    else if (!m_limits.IsRecommended(index))
        limit = m_limits.LimitAt(index);

    if (!limit || ValidateNewLimit(*limit))
        ApplySubmissionLimit(limit);
    else if (SubmissionLimits::Current(m_currentEngine) > SubmissionLimits::Recommended(m_currentEngine))
        ApplySubmissionLimit(std::nullopt); // the user shies away from more than is recommended
    FillSubmissionLimits();
}

std::optional<int> EngineInfoPanel::AskForLimit()
{
    QString prompt = GetLocalizedText(
        420, u"Please enter the number of URLs you wish to limit submissions to per day for %1:"_s);
    for (;;) {
        const QString answer =
            CommonProcs::InputBox(this, CommonProcs::FormatMessage(prompt, {{u"%1"_s, m_currentEngine}}),
                                  GetLocalizedText(421, u"Enter Limit"_s));
        const std::optional<int> limit = SubmissionLimits::ReadLimit(answer);
        if (limit || answer.isEmpty())
            return limit;
        QApplication::beep();
        prompt = GetLocalizedText(
            422,
            u"Last entry was invalid. Please enter the number of URLs (valid range: 1 to 9999) you wish to "
            "limit submissions to per day for %1:"_s);
    }
}

bool EngineInfoPanel::ValidateNewLimit(int limit) const
{
    if (limit <= SubmissionLimits::Recommended(m_currentEngine))
        return true;
    const QString warning = GetLocalizedText(
        440,
        u"Warning:  Many engines consider submitting too many URLs per day a method of spamming.  If you "
        "change the recommended limit, you risk having your pages rejected by the engine.  They could "
        "reject your submission via an error message, or silently without saying anything.  You could also "
        "red-flag yourself as being a candidate for having your Web site reviewed and possibly banned.  "
        "Tip: Use the scheduler to submit small numbers of pages, within the recommended limits, each day "
        "automatically. \\r\\n\\r\\nAre you sure you wish to increase the daily submission limit?"_s);
    return Questions::Confirm(warning, GetLocalizedText(441, u"Increased Submission Limit"_s),
                              Questions::Icon::Warning, false);
}

void EngineInfoPanel::ApplySubmissionLimit(std::optional<int> limit)
{
    const EngineCatalogue::Engine engine = m_catalogue.Find(m_currentEngine);
    if (!engine)
        return;
    const int newLimit = limit.value_or(SubmissionLimits::Recommended(m_currentEngine));
    if (newLimit != SubmissionLimits::Current(m_currentEngine) && chkSubmitOne->isChecked()
        && SubmitOneVisible() && !LeaveSubmitOne())
        return;
    engine->SetSubmitLimit(QString::number(newLimit));
    SubmissionLimits::SetCustom(m_currentEngine, limit);
}

bool EngineInfoPanel::LeaveSubmitOne()
{
    constexpr int Ok = 1;
    constexpr int Cancel = 2;
    CommonProcs::CustomMessageBox box;
    const int answer = box.ShowCustom(
        GetLocalizedText(
            413,
            u"You've currently chosen to submit only one page per engine per day to all engines. If you "
            "continue with your change this box will be unchecked. Continue?"_s),
        GetLocalizedText(414, u"De-Select Submit One per Day"_s),
        {GetLocalizedText(4893, u"&OK"_s), GetLocalizedText(3220, u"&Cancel"_s)});
    if (answer == Ok) {
        const QSignalBlocker quiet(chkSubmitOne);
        chkSubmitOne->setChecked(false);
        if (AskToRestoreLimits(415,
                               u"Do you wish to restore all other submission limits to default values?"_s)) {
            SetLimitOfShownEngines(std::nullopt);
            StoreSubmitOne();
        }
    }
    return answer != Cancel;
}

void EngineInfoPanel::chkSubmitOne_Click(bool checked)
{
    if (!checked
        && !AskToRestoreLimits(423, u"Do you wish to restore all submission limits to default values?"_s))
        return;
    SetLimitOfShownEngines(checked ? std::optional(1) : std::nullopt);
    StoreSubmitOne();
    FillSubmissionLimits();
}

void EngineInfoPanel::SetLimitOfShownEngines(std::optional<int> limit)
{
    for (const EngineCatalogue::Engine &engine : m_catalogue.Engines()) {
        if (m_catalogue.IsEngineFiltered(*engine))
            continue;
        const QString name = engine->EngineName();
        engine->SetSubmitLimit(QString::number(limit.value_or(SubmissionLimits::Recommended(name))));
        SubmissionLimits::SetCustom(name, limit);
    }
}

void EngineInfoPanel::StoreSubmitOne()
{
    GlobalModule::UserStore.SetValue(u"SubmitOne"_s, int(chkSubmitOne->isChecked()));
}
