#include "connectors/WordTrackerService.h"

#include "connectors/ServiceReply.h"
#include "core/GlobalModule.h"
#include "platform/CommonProcs.h"
#include "platform/Localisation.h"
#include "platform/TextCipher.h"
#include "platform/TextFunctions.h"

#include <QUuid>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {
const auto PartnerFolder = u"/thirdparty/rankora/"_s;
const auto ProjectsScript = u"get_member_projects.php"_s;
constexpr int KeywordField = 2;
constexpr int EngineField = 3;

QString Encoded(const QString &value)
{
    return CommonProcs::UrlEncode(value, false, {}, Localisation::Utf8);
}

/// The service answers in plain lines. With the same status come the page on which a network wants a log-in,
/// and whatever else listens at the address.
bool IsForeign(const ServiceReply &reply)
{
    const auto isBinary = [](QChar character) {
        return character < u' ' && !QStringView(u"\t\r\n").contains(character);
    };
    return reply.Text.trimmed().startsWith(u'<') || reply.IsWebPage()
        || std::ranges::any_of(reply.Text, isBinary);
}

/// None for an error, or for a reply that is only head and foot.
QStringList MemberLines(QString reply)
{
    if (reply.contains("ERROR: "_L1))
        return {};
    reply = TextFunctions::Trim(reply.replace("\r\n"_L1, "\n"_L1).replace(u'\r', u'\n'));
    if (reply.endsWith(u'\n'))
        reply = TextFunctions::Trim(reply.chopped(1));
    const QStringList lines = reply.split(u'\n');
    return lines.size() < 4 ? QStringList() : lines;
}
} // namespace

bool WordTrackerService::ValidateCredentials(const WordTrackerAccount &account)
{
    const QString reply = MemberRequest(ProjectsScript, account).toLower();
    return !reply.isEmpty() && !reply.contains("error: invalid user"_L1)
        && !reply.contains("error: invalid password"_L1);
}

QStringList WordTrackerService::LookupKeywordProjects(const WordTrackerAccount &account)
{
    const QStringList lines = MemberLines(MemberRequest(ProjectsScript, account));
    return lines.isEmpty() ? lines : lines.mid(2, lines.size() - 3);
}

QStringList WordTrackerService::LookupProjectKeywords(const WordTrackerAccount &account)
{
    const QString reply = MemberRequest(
        u"get_member_basket.php"_s, account,
        {{u"basket_name"_s, account.Project}, {u"keyword_tool"_s, account.DatabaseFormatName()}});
    QStringList keywords;
    for (const QString &line : MemberLines(reply).mid(3)) {
        if (const QStringList fields = line.split(u'|'); fields.size() > KeywordField)
            keywords += fields[KeywordField];
    }
    return keywords;
}

QStringList WordTrackerService::LookupBasketKeywords()
{
    const QStringList lines =
        Request(u"get_user_basket.php"_s, {{u"uid"_s, GetUserID()}}).replace("\r\n"_L1, "\n"_L1).split(u'\n');
    if (lines.size() <= 4)
        return {};
    // A keyword has a line for each engine.
    QStringList keywords;
    for (const QString &line : lines) {
        if (const QStringList fields = line.split(u'|'); fields.value(EngineField) == "altavista"_L1)
            keywords += fields[KeywordField];
    }
    return keywords;
}

QString WordTrackerService::StartPage(const WordTrackerAccount &account) const
{
    if (!account.UseFullVersion)
        return Address(PartnerFolder + u"welcome.php"_s, {{u"uid"_s, GetUserID()}});
    return Address(u"/database/"_s, {}, Encoded(account.UserName) + u':' + Encoded(account.Password) + u'@');
}

QString WordTrackerService::GetUserID()
{
    const auto key = u"WordTrackerUID"_s;
    KeyedDataFile &store = GlobalModule::ProtectedDataFile;
    if (store.GetText(key).isEmpty())
        store.SetValue(key, QUuid::createUuid().toString(QUuid::Id128).toUpper());
    if (store.Changed())
        store.Save(); // at once: with the id the user's basket would be lost
    return store.GetText(key);
}

QString WordTrackerService::Address(const QString &path, const Query &query, const QString &userInfo) const
{
    QString address = m_access.Host.contains("://"_L1) ? m_access.Host : u"http://"_s + m_access.Host;
    if (address.endsWith(u'/'))
        address.chop(1);
    address.insert(address.indexOf("://"_L1) + 3, userInfo);

    QStringList pairs;
    for (const auto &[key, value] : query)
        pairs += key + u'=' + Encoded(value);
    return address + path + (pairs.isEmpty() ? QString() : u'?' + pairs.join(u'&'));
}

QString WordTrackerService::Request(const QString &script, const Query &query)
{
    const bool unreadable = TextCipher::IsEnciphered(m_access.PartnerPassword)
        || std::ranges::any_of(query, &TextCipher::IsEnciphered, &Query::value_type::second);
    ServiceReply reply = unreadable
        ? ServiceReply{.Failure = TextCipher::UnreadablePasswordText()}
        : ServiceReply::Fetch(Address(PartnerFolder + u"rpc/"_s + script, query), m_cancelled,
                              m_access.PartnerUser + u':' + m_access.PartnerPassword);
    if (IsForeign(reply))
        reply = ServiceReply::Foreign(u"keyword service"_s);
    m_failure = reply.Failure;
    return reply.Text;
}

QString WordTrackerService::MemberRequest(const QString &script, const WordTrackerAccount &account,
                                          const Query &more)
{
    return Request(script,
                   Query{{u"username"_s, account.UserName}, {u"password"_s, account.Password}} + more);
}
