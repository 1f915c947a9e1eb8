#include "connectors/ReportServer.h"

#include "connectors/ServiceReply.h"
#include "core/CFile.h"
#include "engines/EngineText.h"
#include "platform/AppInfo.h"
#include "platform/CommonProcs.h"
#include "platform/Questions.h"
#include "platform/TextCipher.h"
#include "reports/CXmlDOMDocument.h"
#include "settings/ServiceSettings.h"

#include <algorithm>

using namespace Qt::StringLiterals;
using Node = CXmlDOMNode::Pointer;

namespace {
const auto ServerError = u"A server error occurred.  Please check all settings and try again."_s;
constexpr int ShownErrorLength = 100;

void Tell(const QString &text, Questions::Icon picture)
{
    Questions::Tell(text, AppInfo::ProductName(), picture);
}

/// Without the characters that would end a value of the query, change it, or pass for the end of a log-in.
QString Escaped(QString value)
{
    return value.replace(u'&', "%26"_L1)
        .replace(u'#', "%23"_L1)
        .replace(u'+', "%2B"_L1)
        .replace(u'@', "%40"_L1);
}

QString WithoutComments(QString text)
{
    for (qsizetype start = 0; (start = text.indexOf("<!--"_L1, start)) >= 0;) {
        const qsizetype end = text.indexOf("-->"_L1, start + 4);
        if (end < 0)
            break;
        text.remove(start, end + 3 - start);
    }
    return text;
}

/// The root of the reply; a reply that is no XML has an empty one. Null without a reply.
Node Request(const ReportConnection &connection, const std::function<bool()> &cancelled,
             const QString &beforeLogIn, const QString &afterLogIn = {})
{
    if (!connection.Unreadable.isEmpty() || TextCipher::IsEnciphered(LoglumenAccess::Load().PassPhrase)) {
        Tell(TextCipher::UnreadablePasswordText(), Questions::Icon::Error);
        return {};
    }
    ServiceReply reply = ServiceReply::Fetch(
        u"http://%1:%2/lrc/bin/LRCExport?%3&username=%4&password=%5&accountAlias=%6&uncompressed=1&%7"
        "source=rankora"_s.arg(
            connection.Server, connection.Port, beforeLogIn, ReportServerCipher::Encrypt(connection.User),
            ReportServerCipher::Encrypt(connection.Pass), Escaped(connection.Account), afterLogIn),
        cancelled);
    if (cancelled())
        return {};
    if (reply.IsWebPage())
        reply = ServiceReply::Foreign(u"Loglumen server"_s);
    if (reply.Text.isEmpty()) {
        Tell(WithCause(u"A failure occurred while attempting to connect to a Loglumen server.  Please "
                       "check all information provided and try again later."_s,
                       reply.Failure),
             Questions::Icon::None);
        return {};
    }
    CXmlDOMDocument document;
    document.LoadXML(WithoutComments(reply.Text));
    const Node root = document.DocumentElement();
    return root ? root : std::make_shared<CXmlDOMNode>(CXmlDOMNode::Element, QString());
}

QString Decoded(const Node &node)
{
    return MissionModule::DecodeAttributeText(node->Text().replace("&apos;"_L1, "'"_L1)); // which HTML lacks
}

/// Of several elements the last one counts.
QString TextAt(const Node &parent, const QString &path)
{
    const QList<Node> found = parent->SelectNodes(path);
    if (found.isEmpty() || found.last()->ChildNodes.isEmpty())
        return {};
    return Decoded(found.last()->ChildNodes.first());
}

void ReportKeywordError(const Node &root)
{
    QString error = TextAt(root, u"Error/Description"_s);
    if (error.isEmpty())
        error = TextAt(root, u"Report/Error/Description"_s);
    Tell(WithCause(ServerError,
                   u"Error Message From Loglumen Server: %1..."_s.arg(error.left(ShownErrorLength))),
         Questions::Icon::Error);

    CFile log;
    log.OpenFile(CommonProcs::PathJoin(AppInfo::UserDataFolder(), u"llimport.err"_s), CFile::AppendText);
    log.WriteLine(u"\r\n%1\r\n"_s.arg(error));
    log.CloseFile();
}
} // namespace

namespace ReportServer {

QList<Choice> KeywordReports()
{
    return {{u"Search Phrases"_s, u"topsearchkeyphrases"_s}, {u"Search Keywords"_s, u"topsearchkeywords"_s}};
}

QList<Choice> DateRangeMacros()
{
    // "%start=day-7;duration=day+7%"
    const auto range = [](const QString &name, const QString &unit, int back, int length = 1) {
        const QString start = back == 0 ? unit : unit + u"%2d"_s + QString::number(back);
        return Choice{name,
                      u"%25start%3d"_s + start + u"%3bduration%3d"_s + unit + u"%2b"_s
                          + QString::number(length) + u"%25"_s};
    };
    return {range(u"Today"_s, u"day"_s, 0),
            range(u"Yesterday"_s, u"day"_s, 1),
            range(u"This Week"_s, u"week"_s, 0),
            range(u"Last Week"_s, u"week"_s, 1),
            range(u"Last 7 Days"_s, u"day"_s, 7, 7),
            range(u"Last 30 Days"_s, u"day"_s, 30, 30),
            range(u"This Month"_s, u"month"_s, 0),
            range(u"Last Month"_s, u"month"_s, 1),
            range(u"This Quarter"_s, u"quarter"_s, 0),
            range(u"Last Quarter"_s, u"quarter"_s, 1),
            range(u"This Year"_s, u"year"_s, 0),
            range(u"Last Year"_s, u"year"_s, 1)};
}

std::optional<QList<Choice>> FetchProfiles(const ReportConnection &connection,
                                           const std::function<bool()> &cancelled)
{
    const Node root = Request(connection, cancelled, u"controlData=1"_s);
    if (!root)
        return {};
    const Node list = root->SelectSingleNode(u"Config/ProfileList"_s);
    if (!list) {
        const QString error = TextAt(root, u"Error/Description"_s);
        Tell(WithCause(ServerError, error.isEmpty() ? error : u"Error Message From Server: \r\n"_s + error),
             Questions::Icon::Error);
        return {};
    }
    QList<Choice> profiles;
    for (const Node &profile : list->SelectNodes(u"Profile"_s))
        profiles += Choice{TextAt(profile, u"Description"_s), TextAt(profile, u"Key"_s)};
    return profiles;
}

std::optional<QStringList> FetchKeywords(const ReportConnection &connection, const QString &dateMacro,
                                         const std::function<bool()> &cancelled)
{
    const bool isKeywordReport = std::ranges::count(KeywordReports(), connection.Report, &Choice::Id) > 0;
    const Node root = Request(connection, cancelled,
                              u"profile=%1&report=%2&dateRangeType=macro&dateRangeMacro=%3"_s.arg(
                                  Escaped(connection.Profile), Escaped(connection.Report), dateMacro),
                              isKeywordReport ? u"template=%1&"_s.arg(KeywordTemplate) : QString());
    if (!root)
        return {};
    const Node table = root->SelectSingleNode(u"Report/Chapter/Contents/Table"_s);
    if (!table) {
        ReportKeywordError(root);
        return {};
    }
    QStringList keywords;
    for (const Node &data : table->SelectNodes(u"Row/Data"_s)) {
        for (const Node &piece : data->ChildNodes) {
            // The server sums up under that name what it has cut from a long table.
            if (piece->NodeType == CXmlDOMNode::CharacterData && piece->Text() != "TrimmedEntry"_L1)
                keywords += Decoded(piece);
        }
    }
    return keywords;
}

} // namespace ReportServer

QString ReportServerCipher::Encrypt(const QString &text)
{
    return QString::fromLatin1(TextCipher::EncryptBytes(text.toUtf8(), LoglumenAccess::Load().PassPhrase)
                                   .toBase64(QByteArray::Base64UrlEncoding | QByteArray::OmitTrailingEquals));
}
