/*
 * Asks the server over HTTP whether a user may export, and turns the answer into the error record.
 * CheckLLUser checks the caller's version and the arguments first, so nothing is sent if these
 * fail. LoadData then makes one blocking request, VerdictOf reads the XML that came back, and the
 * final chain of conditions picks the error or logs success.
 */
#include "reportstore/UserCheck.h"

#include "platform/CurlFunctions.h"
#include "platform/Proxy.h"
#include "platform/TextFunctions.h"
#include "reportstore/Failures.h"
#include "reportstore/ModuleDbSharedFunctions.h"

#include <QXmlStreamReader>

#include <memory>

using namespace Qt::StringLiterals;
using namespace ErrorConstants;
using TextFunctions::SameText;

namespace {
struct Answer {
    long Status = 0; ///< 0: none came
    QByteArray Body;
};

struct Verdict {
    bool WellFormed = false;
    // Unset when the answer has no error element; an empty text means an element without an id.
    std::optional<QString> ErrorId;
    QString Description;
};

/// The address holds the password: it goes into no message.
Answer LoadData(const QString &server, const QString &user, const QString &password, const QString &account)
{
    // The server's address goes in as given and should not end in a slash. Encoding keeps "a&b"
    // one value, "a%26b", instead of starting a new parameter.
    QByteArray address = server.toUtf8()
        + "/lrc/bin/LRCExport?controlData=1&source=excel&uncompressed=1&numReports=0&format=mdb&username="
        + user.toUtf8().toPercentEncoding() + "&password=" + password.toUtf8().toPercentEncoding();
    if (!account.isEmpty())
        address += "&accountId=" + account.toUtf8().toPercentEncoding();

    // Not through HttpXObject: our callers need have no event loop.
    CurlFunctions::SetUp();
    const std::unique_ptr<CURL, void (*)(CURL *)> transfer(curl_easy_init(), &curl_easy_cleanup);
    // libcurl passes 1 as the second argument, so the third is the number of bytes. Returning any
    // other number would abort the transfer.
    const curl_write_callback keep = [](char *bytes, size_t, size_t count, void *body) {
        static_cast<QByteArray *>(body)->append(bytes, qsizetype(count));
        return count;
    };
    Answer answer;
    CurlFunctions::SetProxy(transfer.get(), {});
    CurlFunctions::SetAuthorities(transfer.get());
    curl_easy_setopt(transfer.get(), CURLOPT_URL, address.constData());
    curl_easy_setopt(transfer.get(), CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(transfer.get(), CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(transfer.get(), CURLOPT_MAXREDIRS, 10L);
    // Keeps libcurl from using signals, which would disturb a host program with several threads.
    curl_easy_setopt(transfer.get(), CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(transfer.get(), CURLOPT_WRITEFUNCTION, keep);
    curl_easy_setopt(transfer.get(), CURLOPT_WRITEDATA, &answer.Body);
    // Status stays 0 when the transfer itself fails, for instance after too many redirects. A
    // reply such as 404 still counts as a completed transfer and reports its number.
    if (curl_easy_perform(transfer.get()) == CURLE_OK)
        curl_easy_getinfo(transfer.get(), CURLINFO_RESPONSE_CODE, &answer.Status);
    return answer;
}

void ReadErrorElement(QXmlStreamReader &xml, Verdict &verdict)
{
    verdict.ErrorId = xml.attributes().value(u"id"_s).toString();
    while (xml.readNextStartElement()) {
        const bool describes = SameText(xml.name(), u"description");
        // Reads every child, wanted or not, because this moves the reader past the child's end to
        // the next one. The name is compared beforehand, as it is lost once the reader moves on.
        const QString text = xml.readElementText(QXmlStreamReader::IncludeChildElements);
        if (describes)
            verdict.Description = text.trimmed();
    }
}

Verdict VerdictOf(const QByteArray &body)
{
    Verdict verdict;
    QXmlStreamReader xml(body);
    xml.readNextStartElement(); // whatever the document calls itself
    while (xml.readNextStartElement()) {
        if (SameText(xml.name(), u"error"))
            ReadErrorElement(xml, verdict);
        else
            xml.skipCurrentElement();
    }
    // The loop above stops where the root element ends; reading on finds errors after it. An empty
    // body also counts as not well formed.
    while (!xml.atEnd())
        xml.readNext();
    verdict.WellFormed = !xml.hasError();
    return verdict;
}
} // namespace

void UserCheck::CheckLLUser(const QString &ServerUrl, const QString &UserName, const QString &Password,
                            const QString &Account)
{
    const QString operation = u"UserCheck.CheckLLUser"_s;
    // Set before anything can fail, so that Error() shows the record even when the version check
    // stops the call.
    m_checked = true;
    ::Error &error = BindError();
    if (!Failures::AttemptAndLog(error, operation, [&] {
            ModuleDbSharedFunctions::checkCallersSoftwareVersionSupported(CallerSoftwareVersion);
        }))
        return;
    if (ServerUrl.isEmpty() || UserName.isEmpty())
        return error.buildError(ServerUrl.isEmpty() ? MissingServerUrl : MissingUserName, {});

    const Answer answer = LoadData(ServerUrl, UserName, Password, Account);
    const Verdict verdict = VerdictOf(answer.Body);
    bool isNumber = false;
    // No error element counts as number 0, which means that the user may export.
    const int refusal = verdict.ErrorId.value_or(u"0"_s).toInt(&isNumber);
    // A status of 400 or more is a server failure only if no error element came with it. A 403
    // with id 12 in well-formed XML ends as error 12, the server's own reason.
    if (answer.Status == 0 || (answer.Status >= 400 && !verdict.ErrorId)) {
        error.buildError(ServerFailed, {});
        Failures::LogFailure(error, u"UserCheck.LoadData"_s);
    } else if (!verdict.WellFormed) {
        error.buildError(Unreadable, {});
    } else if (!isNumber) {
        error.buildError(ErrorNumber::TypeMismatch,
                         u"The server's error has no number. "_s + verdict.Description);
        Failures::LogFailure(error, operation);
    } else if (refusal > 0) {
        error.buildError(refusal, verdict.Description);
        Failures::LogFailure(error, operation);
    } else {
        Failures::LogDone(error, Error::Detail, u"Check LL User Rights - NO ERROR"_s, operation);
    }
}
