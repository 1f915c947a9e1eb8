#include "connection/DownloadFile.h"

#include "core/GlobalModule.h"
#include "download/BrowserHeaders.h"
#include "download/HttpErrorText.h"
#include "download/PageText.h"
#include "download/ProxySettings.h"
#include "platform/CommonModule.h"
#include "platform/SettingsFile.h"

#include <QElapsedTimer>
#include <QEventLoop>
#include <QLocale>
#include <QTimer>

using namespace Qt::StringLiterals;

namespace {
constexpr int WatchIntervalMs = 100;
constexpr int PatienceMs = 180'000;

/// Some servers send a byte now and then, and never end.
bool IsTrickle(qint64 bytes, qint64 ms)
{
    return ms > PatienceMs && bytes < ms; // a kilobyte a second
}

/// One download, from its request to its file.
class Transfer : private IHttpXComNotify {
public:
    explicit Transfer(const FileDownload &download);
    DownloadedFile Run();

private:
    void Wait();
    void ShowProgress() const;
    QString Store(const HttpResponse &response) const; ///< the answer is what went wrong

    void Progress(HttpXObject *, const QString &, HttpRequest &, HttpResponse &, qint64, qint64) override
    {
        if (ReachedSizeLimit())
            m_http.Abort();
    }
    void StateChanged(HttpXObject *, int newState, int) override
    {
        if (newState == HttpXObject::Idle)
            m_wait.quit();
    }
    bool ReachedSizeLimit() const
    {
        return m_download.SizeLimit > 0 && m_http.Response.Body.size() >= m_download.SizeLimit;
    }

    const FileDownload &m_download;
    QEventLoop m_wait;
    HttpXObject m_http;
    bool m_trickles = false;
};

Transfer::Transfer(const FileDownload &download)
    : m_download(download)
{
    m_http.EventSink = this;
    m_http.Timeout =
        download.Timeout * qBound(1, SettingsFile::ReadInt(u"HTTPDownload", u"TimeOutFactor", 1), 1000);
    m_http.MaximumBodySize = qMax(m_http.MaximumBodySize, download.GaugeMaximum);
    m_http.SetURL(download.URL);
    ProxySettings::Read().ApplyTo(m_http);
    if (download.EmulateNetscape) {
        // The beginning of a compressed answer cannot be expanded.
        AddBrowserHeaders(m_http, download.EngineName,
                          download.SizeLimit > 0 ? QStringList(u"Accept-Encoding"_s) : QStringList());
    }
    m_http.Request.Body = download.Body;
    if (!download.Body.isEmpty())
        m_http.Request.Headers.Add(u"Content-Type"_s, u"application/x-www-form-urlencoded"_s);
}

DownloadedFile Transfer::Run()
{
    if (m_http.URL().isEmpty())
        return {.Problem = u"The address is not valid."_s};
    Wait();
    DownloadedFile result{.AbortedForSize = ReachedSizeLimit(), .Response = m_http.Response};
    if (result.AbortedForSize)
        result.Response.Body.truncate(m_download.SizeLimit);
    const bool complete = m_http.State() == HttpXObject::Idle && m_http.LastError() == HttpXObject::NoError;
    if (complete || result.AbortedForSize)
        result.Problem = Store(result.Response);
    else if (m_http.LastError() != HttpXObject::NoError)
        result.Problem = HttpErrorText(m_http.LastError(), m_http.LastErrorText());
    else
        result.Problem = m_trickles ? u"The server is too slow."_s : u"The download was cancelled."_s;
    result.Stored = (complete || result.AbortedForSize) && result.Problem.isEmpty();
    if (result.Stored && result.Response.Status() >= 400)
        result.Problem = u"The server answered with HTTP status %1."_s.arg(result.Response.Status());
    return result;
}

void Transfer::Wait()
{
    QTimer watch;
    QElapsedTimer time;
    time.start();
    QObject::connect(&watch, &QTimer::timeout, &m_http, [this, &time] {
        ShowProgress();
        m_trickles = IsTrickle(m_http.Response.Body.size(), time.elapsed());
        if (m_trickles || (m_download.Cancelled && m_download.Cancelled()))
            m_http.Abort();
    });
    watch.start(WatchIntervalMs);
    ShowProgress();
    if (m_download.Body.isEmpty())
        m_http.Get();
    else
        m_http.Post();
    m_wait.exec();
    if (!m_download.KeepStatusGauge)
        GlobalModule::CLEARSTATUS();
}

void Transfer::ShowProgress() const
{
    const qint64 received = m_http.Response.Body.size();
    QStringList words{CommonModule::GetLocalizedText(3222, u"Downloading"_s), m_download.UserDescription};
    if (received > 0)
        words += u"(%1)"_s.arg(QLocale().formattedDataSize(received, 0, QLocale::DataSizeTraditionalFormat));
    words.removeAll(QString());
    const qint64 maximum =
        m_download.GaugeMaximum > 0 ? m_download.GaugeMaximum : m_http.Response.ContentLength;
    GlobalModule::SetStatus(words.join(u' '), double(qMin(received, maximum)), double(maximum),
                            m_download.KeepStatusGauge);
}

QString Transfer::Store(const HttpResponse &response) const
{
    const QByteArray bytes = m_download.DoGUnzip ? ExpandedBody(response) : response.Body;
    const bool damaged = bytes.isEmpty() && !response.Body.isEmpty();
    if (damaged)
        return u"The answer was damaged."_s;
    return m_download.LocalFile.isEmpty() ? QString() : CommonProcs::ReplaceFile(m_download.LocalFile, bytes);
}
} // namespace

DownloadedFile DownloadFile(const FileDownload &download)
{
    return Transfer(download).Run();
}
