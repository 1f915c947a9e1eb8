#include "download/PageCounts.h"

#include "platform/AppInfo.h"
#include "platform/CommonProcs.h"
#include "platform/DateValue.h"
#include "platform/TextFunctions.h"

#include <QStringList>

#include <cmath>

using namespace Qt::StringLiterals;

void PageCounts::Clear()
{
    m_names.clear();
    m_counts.clear();
    m_store.Clear();
}

void PageCounts::Open(const QString &clientAddress)
{
    m_clientAddress = clientAddress;
    m_store.SetFileName(AppInfo::InProgramFolder(u"enginepagecounts.dat"_s));
    m_store.Load(true);
    CleanupPageCounts();
}

void PageCounts::CleanupPageCounts()
{
    QStringList outdated;
    for (m_store.FirstRecord(); !m_store.BadRecord(); m_store.NextRecord()) {
        const double date = CommonProcs::TextToDate(m_store.GetRecordValue(u"Date"_s));
        if (std::floor(date) != Dates::Today())
            outdated.append(m_store.RecordName());
    }
    for (const QString &record : std::as_const(outdated))
        m_store.DeleteRecord(record);
    if (!outdated.isEmpty())
        m_store.Save(true, true);
}

PageCounts::Earlier PageCounts::Enter(const QString &name)
{
    if (!m_names.contains(name))
        m_names.append(name);
    return {CommonProcs::TextToDate(m_store.GetValue(RecordName(name), u"Date"_s)),
            TextFunctions::LeadingInt(m_store.GetValue(RecordName(name), u"Count"_s))};
}

void PageCounts::Forget(const QString &name)
{
    m_store.DeleteRecord(RecordName(name));
}

void PageCounts::SavePageCounts()
{
    if (m_names.isEmpty())
        return;
    for (const QString &name : std::as_const(m_names)) {
        m_store.AddRecord(RecordName(name));
        m_store.SetRecordValue(u"Date"_s, CommonProcs::DateToText(Dates::Now(), true));
        m_store.SetRecordValue(u"Count"_s, QString::number(Count(name)));
    }
    m_store.Save(true, true); // another program may hold it; the counts in memory go on
}

int PageCounts::GetMaxPageCount(const QString &schedule, double date)
{
    const QDateTime time = Dates::ToDateTime(date).toUTC();
    const int weekday = time.date().dayOfWeek() % 7 + 1; // from Sunday
    const int hour = time.time().hour();
    const auto limitOf = [](const QString &field) {
        return TextFunctions::LeadingInt(field.section(u'|', 1));
    };

    for (const QString &line : schedule.split(u"\r\n"_s, Qt::SkipEmptyParts)) {
        const QStringList fields = line.split(u',', Qt::SkipEmptyParts);
        if (fields.isEmpty() || TextFunctions::LeadingInt(fields.first()) != weekday)
            continue;
        for (const QString &field : fields.sliced(1)) {
            const QString hours = field.section(u'|', 0, 0);
            if (TextFunctions::LeadingInt(hours) <= hour
                && hour < TextFunctions::LeadingInt(hours.section(u'-', 1)))
                return limitOf(field);
        }
        return std::max(0, limitOf(fields.first()));
    }
    return 0;
}
