#include "submitter/CSubmitterRecords.h"

#include "platform/CCollectionEx.h"
#include "platform/DateValue.h"

#include <algorithm>

using namespace Qt::StringLiterals;
using List = CSubmitterRecords::List;

namespace {
List FirstOfEach(const List &records, QString CSubmitterRecord::*key)
{
    CCollectionEx<CSubmitterRecord> first;
    for (const CSubmitterRecord &record : records)
        first.AddIfMissing(record, record.*key);
    return first.Items();
}
} // namespace

void CSubmitterRecord::SetSubmissionResult(Result code, int special)
{
    ResultCode = code;
    Special = special;
    DateSubmitted = Dates::Now();
}

void CSubmitterRecord::SetFailure(Result code, const QString &reason, int special)
{
    SetSubmissionResult(code, special);
    Reason = reason.simplified();
    if (Reason.endsWith(u'.'))
        Reason.chop(1);
}

CSubmitterRecord &CSubmitterRecords::OfRow(int index)
{
    return *std::ranges::find(m_records, index, &CSubmitterRecord::Index);
}

QList<CSubmitterRecord *> CSubmitterRecords::Pending(const QString &engine)
{
    QList<CSubmitterRecord *> pending;
    for (CSubmitterRecord &record : m_records) {
        if (record.ResultCode == CSubmitterRecord::NotRun && (engine.isEmpty() || record.Engine == engine))
            pending.append(&record);
    }
    return pending;
}

QStringList CSubmitterRecords::PendingEngines() const
{
    QStringList engines;
    for (const CSubmitterRecord &record : m_records) {
        if (record.ResultCode == CSubmitterRecord::NotRun && !engines.contains(record.Engine))
            engines.append(record.Engine);
    }
    return engines;
}

List CSubmitterRecords::With(std::initializer_list<CSubmitterRecord::Result> codes) const
{
    List found;
    std::ranges::copy_if(m_records, std::back_inserter(found), [&](const CSubmitterRecord &record) {
        return std::ranges::find(codes, record.ResultCode) != codes.end();
    });
    return found;
}

List CSubmitterRecords::NotFoundPages() const
{
    return FirstOfEach(With({CSubmitterRecord::PageNotFound}), &CSubmitterRecord::Url);
}

List CSubmitterRecords::DisabledEngines() const
{
    return FirstOfEach(With({CSubmitterRecord::EngineDisabled}), &CSubmitterRecord::Engine);
}

bool CSubmitterRecords::AllSubmissionsSucceeded() const
{
    return With({CSubmitterRecord::Submitted}).size() == m_records.size();
}

QString CSubmitterRecords::FailuresText() const
{
    using enum CSubmitterRecord::Result;
    const List failed = With({PageNotFound, NoReply, Refused, SpecialAction, LogInError});
    if (failed.isEmpty())
        return {};
    QStringList sentences{
        u"%1 of %2 submissions failed."_s.arg(failed.size()).arg(failed.size() + With({Submitted}).size())};
    for (const CSubmitterRecord &record : failed)
        sentences += u"%1: %2."_s.arg(record.Engine, record.Reason);
    sentences.removeDuplicates();
    return sentences.join(u' ');
}

void CSubmitterRecords::ReleaseOne(const QString &engine)
{
    using enum CSubmitterRecord::Result;
    const auto held = std::ranges::find_if(m_records, [&](const CSubmitterRecord &record) {
        return record.Engine == engine && (record.ResultCode == LimitReached || record.ResultCode == TooSoon);
    });
    if (held != m_records.end())
        held->SetSubmissionResult(NotRun);
}
