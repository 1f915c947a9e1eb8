#include "connectors/ServiceReply.h"

#include "download/CHttpClient.h"
#include "download/PageText.h"
#include "platform/Localisation.h"
#include "platform/Screen.h"

#include <QRegularExpression>
#include <QUrl>

using namespace Qt::StringLiterals;

namespace {
constexpr int StatusOk = 200;

/// For an answer whose headers name no charset.
int CodePageOf(const QByteArray &body)
{
    static const QRegularExpression declaration(uR"(<\?xml[^>]*encoding\s*=\s*["']([^"']+))"_s);
    const QString declared = declaration.match(QString::fromLatin1(body.left(1024))).captured(1);
    if (!declared.isEmpty())
        return Localisation::SetCharset(declared);
    return body.isValidUtf8() ? Localisation::Utf8 : Localisation::Ansi;
}
} // namespace

ServiceReply ServiceReply::Fetch(const QString &address, const std::function<bool()> &cancelled,
                                 const QString &credentials)
{
    const BusyPointer busy(Screen::BusyArrow); // Cancel can be pressed
    CHttpClient client;
    client.Credentials = credentials;
    client.Cancelled = cancelled;
    client.DownloadWebpage(address, true);

    // Only the host is ever named: the query holds the user's password.
    const QString host = QUrl(address).host();
    const HttpResponse &response = client.ServerResponse;
    if (response.Status() == 0)
        return {.Failure = host.isEmpty() ? u"The server's address is not valid."_s
                                          : u"%1 does not answer."_s.arg(host)};
    if (response.Status() != StatusOk)
        return {.Failure = u"%1 answers with status %2."_s.arg(host).arg(response.Status())};
    if (client.CutShort)
        return {.Failure = u"The answer of %1 broke off."_s.arg(host)};
    const QByteArray body = ExpandedBody(response);
    return {DecodePage(body, response, CodePageOf(body)).Text};
}

ServiceReply ServiceReply::Foreign(const QString &service)
{
    return {.Failure =
                u"The answer did not come from the %1. Does your network want you to log in?"_s.arg(service)};
}

bool ServiceReply::IsWebPage() const
{
    return Text.contains("<html"_L1, Qt::CaseInsensitive)
        || Text.contains("<!doctype html"_L1, Qt::CaseInsensitive);
}

QString WithCause(const QString &message, const QString &cause)
{
    return cause.isEmpty() ? message : message + u"\r\n\r\n"_s + cause;
}
