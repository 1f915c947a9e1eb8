#pragma once

#include "core/CDataStore.h"
#include "engines/EngineClass.h"
#include "platform/CommonProcs.h"

#include <QHash>
#include <QSet>

#include <optional>

struct HttpResponse;

/// Finds the files that a result page links to and decides, as a browser's cache does,
/// which of them are fetched.
class LinkedFiles {
public:
    /// Queues the files that the page links to; their addresses, separated by tabs, come back.
    QString ScanLinkedFiles(const QString &page, const CommonProcs::UrlParts &base, EngineClass &search);
    void QueueLinkedFile(const QString &address, EngineClass &search, bool fetchUnknown);
    void RecordLinkedFileResponse(EngineClass &search, const CommonProcs::UrlParts &base,
                                  const HttpResponse &response);
    void Forget(const EngineClass &search) { m_queued.remove(search.ID()); }
    /// Drops old entries and saves the cache, if this run used it.
    void Close();

    /// The local time of an HTTP date; `defaultDate` for anything else.
    static double ParseHttpDate(const QString &text, double defaultDate);

private:
    CDataStore &Cache();
    void PruneLinkedFileCache();
    void WriteLinkedFileCacheEntry(const HttpResponse &response, const EngineClass &search,
                                   const QString &linkedFiles);

    std::optional<CDataStore> m_cache;
    QHash<qint32, QSet<QString>> m_queued; ///< by search, so that files naming each other come to an end
    std::optional<bool> m_fetch; ///< the latest search's draw
};
