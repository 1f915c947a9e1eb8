#pragma once

#include "core/RunLog.h"
#include "platform/AppInfo.h"
#include "platform/CommonProcs.h"
#include "scheduler/EventStore.h"
#include "support/WholeFiles.h"

#include <QMap>
#include <QRegularExpression>

using namespace Qt::StringLiterals;

/// "2024-01-15 09:00"
inline double At(const char *text)
{
    return CommonProcs::TextToDate(QString::fromLatin1(text));
}

/// A daily event, unless the keys say otherwise.
inline void StoreEvent(int id, const QString &program, const QString &commandLine, double start,
                       const QMap<QString, QString> &keys = {})
{
    EventStore::Change([&](Profile &store) {
        const QString section = EventStore::Section(id);
        store.Set(section, u"Program"_s, program);
        store.Set(section, u"CommandLine"_s, commandLine);
        store.Set(section, u"StartDate"_s, CommonProcs::DateToText(start));
        store.Set(section, u"StartTime"_s, CommonProcs::DateToText(start - int(start), true));
        for (const auto &[key, value] : keys.asKeyValueRange())
            store.Set(section, key, value);
        EventStore::Describe(store, id);
    });
}

inline QString Stored(int id, const char *key)
{
    return EventStore::Read().Get(EventStore::Section(id), QString::fromLatin1(key));
}

/// "Started a.mis", the oldest first.
inline QStringList LogRows()
{
    static const QRegularExpression row(u"<tr class.*?</td>.*?&nbsp;(.*?)</td>.*?</td>.*?&nbsp;(.*?)</td>"_s);
    QStringList rows;
    for (const QRegularExpressionMatch &cells :
         row.globalMatch(QString::fromUtf8(ReadAll(RunLog::PagePath()))))
        rows.prepend((cells.captured(2) + u' ' + cells.captured(1)).trimmed());
    return rows;
}

inline void RemoveEventsAndLog()
{
    QFile::remove(AppInfo::SchedulerFile());
    QFile::remove(RunLog::PagePath());
}

inline QString WriteScript(const QString &path, const QByteArray &commands)
{
    WriteAll(path, "#!/bin/sh\n" + commands + '\n');
    QFile::setPermissions(path, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    return path;
}
