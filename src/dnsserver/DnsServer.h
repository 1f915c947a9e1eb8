#pragma once

#include "platform/HostLookup.h"

#include <QByteArray>

#include <functional>
#include <memory>

/// Answers the program that started KVDnsCli. Requests and answers are JSON objects, one a
/// line; answers carry the request's "id" and come in any order, since each request has a
/// thread of its own.
///
///     {"id":1,"lookup":"shop.example"}
///         {"id":1,"address":"192.0.2.7","error":0,"text":""}
///     {"id":2,"extract":{"sFileName":...,"sURL":...,"LinkTypesIn":[{"sTag":"A","sAttribute":"HREF"}],...}}
///         {"id":2,"event":"AddLinkToQueue","sURL":...,"nDepth":...}   for each link
///         {"id":2,"event":"Done","IsUnix":true}                      or "Error"
class DnsServer {
public:
    using Send = std::function<void(const QByteArray &line)>;
    using LookUp = std::function<HostLookup(const QString &name)>;

    explicit DnsServer(const Send &send, const LookUp &lookUp = LookUpHost);

    /// Returns at once. A line that is no request is passed over.
    void Handle(const QByteArray &line);

private:
    struct Output;
    std::shared_ptr<Output> m_output; ///< outlives the server as long as a request runs
    LookUp m_lookUp;
};
