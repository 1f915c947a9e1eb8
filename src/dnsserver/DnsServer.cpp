#include "dnsserver/DnsServer.h"

#include "dnsserver/CExtractLinks.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

#include <mutex>
#include <thread>

using namespace Qt::StringLiterals;

/// One line at a time.
struct DnsServer::Output {
    void Write(const QJsonObject &answer)
    {
        const std::lock_guard lock(Mutex);
        SendLine(QJsonDocument(answer).toJson(QJsonDocument::Compact));
    }

    std::mutex Mutex;
    Send SendLine;
};

namespace {

using Write = std::function<void(QJsonObject)>;

CExtractLinks::Page PageOf(const QJsonObject &request)
{
    CExtractLinks::Page page;
    page.sFileName = request[u"sFileName"_s].toString();
    page.sURL = request[u"sURL"_s].toString();
    for (const QJsonValue &kind : request[u"LinkTypesIn"_s].toArray())
        page.LinkTypesIn.append({kind[u"sTag"_s].toString(), kind[u"sAttribute"_s].toString()});
    page.bStripBookmarks = request[u"bStripBookmarks"_s].toBool();
    page.bStripArgs = request[u"bStripArgs"_s].toBool();
    page.bIncludeFtp = request[u"bIncludeFtp"_s].toBool();
    page.nCurrentDepth = request[u"nCurrentDepth"_s].toInt();
    page.nExtDomainDepth = request[u"nExtDomainDepth"_s].toInt();
    page.sCurrentDomain = request[u"sCurrentDomain"_s].toString();
    page.sInitialDomain = request[u"sInitialDomain"_s].toString();
    page.bIgnoreDomainPrefix = request[u"bIgnoreDomainPrefix"_s].toBool();
    page.bSpiderExtDomains = request[u"bSpiderExtDomains"_s].toBool();
    page.bLimitDepth = request[u"bLimitDepth"_s].toBool();
    return page;
}

void ExtractLinks(const CExtractLinks::Page &page, const Write &write)
{
    CExtractLinks links;
    QObject::connect(&links, &CExtractLinks::AddLinkToQueue, &links,
                     [&](const QString &url, int depth, const QString &parent, int line, int start, int end,
                         const QString &original) {
                         write({{u"event"_s, u"AddLinkToQueue"_s},
                                {u"sURL"_s, url},
                                {u"nDepth"_s, depth},
                                {u"sParentURL"_s, parent},
                                {u"nLinkLine"_s, line},
                                {u"nStartPos"_s, start},
                                {u"nEndPos"_s, end},
                                {u"sOrigValue"_s, original}});
                     });
    QObject::connect(&links, &CExtractLinks::Done, &links, [&](bool isUnix) {
        write({{u"event"_s, u"Done"_s}, {u"IsUnix"_s, isUnix}});
    });
    QObject::connect(&links, &CExtractLinks::Error, &links, [&](int number, int line) {
        write({{u"event"_s, u"Error"_s}, {u"ErrorNumber"_s, number}, {u"ErrorLine"_s, line}});
    });
    links.Extract(page);
}

} // namespace

DnsServer::DnsServer(const Send &send, const LookUp &lookUp)
    : m_output(std::make_shared<Output>())
    , m_lookUp(lookUp)
{
    m_output->SendLine = send;
}

void DnsServer::Handle(const QByteArray &line)
{
    const QJsonObject request = QJsonDocument::fromJson(line).object();
    const Write write = [output = m_output, id = request[u"id"_s]](QJsonObject answer) {
        answer[u"id"_s] = id;
        output->Write(answer);
    };
    if (const QJsonValue name = request[u"lookup"_s]; name.isString()) {
        std::thread([write, lookUp = m_lookUp, name = name.toString()] {
            const HostLookup found = lookUp(name);
            write({{u"address"_s, found.Address},
                   {u"error"_s, found.ErrorNumber},
                   {u"text"_s, found.ErrorText}});
        }).detach();
    } else if (const QJsonValue page = request[u"extract"_s]; page.isObject()) {
        std::thread([write, page = PageOf(page.toObject())] { ExtractLinks(page, write); }).detach();
    }
}
