/*
 * Plays a small web site and two directories that take submissions, one open to everyone and one
 * for members. The open directory hands out a ticket with its form, the members' one a cookie
 * after login, and Take accepts a page only if the right one comes back. AddDefinitions describes
 * both directories to the program, using texts and field names that the pages here contain.
 * Afterwards Accepted goes through the recorded requests with the same check that Take used.
 */
#include "support/SubmissionSites.h"

#include "core/GlobalModule.h"
#include "platform/CommonProcs.h"

#include <QUuid>

using namespace Qt::StringLiterals;

namespace {

// Enter sets it after a good login, and IsAcceptable expects it for paths outside /open.
const QByteArray MemberCookie = "member=anna";

WebAnswer Page(const QByteArray &body, const WebHeaders &headers = {})
{
    WebAnswer answer("<!DOCTYPE html><html><head><meta charset=\"utf-8\"></head><body>" + body
                     + "</body></html>");
    answer.Headers += headers;
    return answer;
}

WebAnswer SitePage(const WebRequest &request)
{
    // Tests choose a dead page by its name: "/missing.html" gives a 404 that repeats the address
    // asked for.
    if (request.Path.contains("missing"_L1) || request.Path.contains("notfound"_L1))
        return WebAnswer::OfStatus(404, {},
                                   "<html><body>There is no " + request.Target + " here.</body></html>");
    return Page(request.Path == "/"_L1 ? "<h1>The tea shop</h1>" : "<h1>A page about tea</h1>");
}

WebAnswer OpenForm(const WebRequest &)
{
    // Each form gets a new ticket, once as a hidden field and once as a cookie. A client has to
    // fetch the form, keep the cookie and send both back.
    const QByteArray ticket = QUuid::createUuid().toByteArray(QUuid::Id128);
    return Page("<form action=\"take\" method=\"post\"><input name=\"url\" value=\"http://\">"
                "<input name=\"email\"><input name=\"name\">"
                "<input type=\"hidden\" name=\"ticket\" value=\""
                    + ticket + "\"></form>",
                {{"Set-Cookie", "ticket=" + ticket + "; Path=/open"}});
}

bool IsAcceptable(const WebRequest &request)
{
    const QString ticket = SubmissionSites::Field(request, u"ticket"_s);
    // A ticket field of "ab12" calls for the cookie "ticket=ab12". No list of tickets is kept, so
    // the request alone decides and can be judged again later.
    const QByteArray cookie =
        request.Path.startsWith("/open"_L1) ? "ticket=" + ticket.toLatin1() : MemberCookie;
    return request.Method == "POST" && request.Header("Cookie").split(';').contains(cookie)
        && !SubmissionSites::Field(request, u"url"_s).contains("spam"_L1);
}

WebAnswer Take(const WebRequest &request)
{
    // The first text contains the SuccessString of the definitions; the second does not.
    return Page(IsAcceptable(request) ? "Thank you, your page was added." : "Your page was rejected.");
}

WebAnswer Enter(const WebRequest &request)
{
    // A failed login sets no cookie, so a submission that follows it is rejected.
    if (SubmissionSites::Field(request, u"user"_s) != SubmissionSites::UserName
        || SubmissionSites::Field(request, u"pass"_s) != SubmissionSites::Password)
        return Page("Wrong name or password.");
    return Page("Welcome back.", {{"Set-Cookie", MemberCookie + "; Path=/members"}});
}
} // namespace

SubmissionSites::SubmissionSites()
{
    Site.Answer(u"*"_s, SitePage);
    Directories.Answer(u"/open/add"_s, OpenForm);
    Directories.Answer(u"/open/take"_s, Take);
    Directories.Answer(u"/members/login"_s,
                       Page("<form action=\"enter\" method=\"post\"><input name=\"user\">"
                            "<input type=\"password\" name=\"pass\"></form>"));
    Directories.Answer(u"/members/enter"_s, Enter);
    Directories.Answer(u"/members/add"_s, Page("Add a page to the index."));
    // Both directories share Take; the path of the request tells IsAcceptable which proof to ask
    // for.
    Directories.Answer(u"/members/take"_s, Take);
}

void SubmissionSites::AddDefinitions(KeyedDataFile &store) const
{
    using Items = std::initializer_list<std::pair<QString, QString>>;
    const auto define = [&](const QString &directory, Items items) {
        const QString packName = CommonProcs::MakeSafeName(directory);
        // Keys that contain the directory's name in any case are dropped, so items that a former
        // definition had and this one lacks do not linger.
        for (const QString &key : store.Keys().filter(packName, Qt::CaseInsensitive))
            store.DeleteValue(key); // of an earlier test
        store.SetValue(packName + "MaxPages"_L1, u"40"_s);
        store.SetValue(packName + "SuccessString"_L1, u"your page was added"_s);
        // These come after the two common values, so a directory could replace them with its own.
        for (const auto &[item, value] : items)
            store.SetValue(packName + item, value);
    };
    define(Open,
           {{u"SubmitURL"_s, Directories.Url(u"/open/add"_s)},
            {u"ParsePattern"_s, u"1"_s},
            {u"Pattern"_s, Directories.Url(u"/open/take?url={@PageURL}&email={@Email}&name={@Name}"_s)}});
    define(Members,
           {{u"SubmitURL"_s, Directories.Url(u"/members/add"_s)},
            {u"RequestMethod"_s, u"POST"_s},
            {u"Pattern"_s,
             Directories.Url(u"/members/take?url={@PageURL}&title={@WebSiteTitle}&about={@Description}"
                             "&words={@Keywords}&topic={@Category}&company={@Company}"_s)},
            {u"RequiresExtendedData"_s, u"1"_s},
            {u"CategoryList"_s, u"12{@Alias}Food and Drink,31{@Alias}Shops,90{@Alias}Everything Else"_s},
            {u"CategoryMap"_s, u"Food and Drink=12,Shopping=31"_s},
            {u"RequiresLogin"_s, u"1"_s},
            {u"LogInPage"_s, Directories.Url(u"/members/login"_s)},
            {u"LogInParsePattern"_s, u"1"_s},
            {u"LogInParsePatternMap"_s, u"{@UserName},user\r\n{@Password},pass"_s},
            {u"LogInSuccess"_s, u"Welcome back"_s},
            {u"LogInAccountSignUpURL"_s, Directories.Url(u"/members/join"_s)}});
    // Replaces the list of engines, which leaves these two as the only ones.
    store.SetValue(GlobalModule::EngineListKey, QString(Members + u',' + Open));
    if (!store.HasValue(u"SubmitterPatternMap"_s)) // the shipped store has one
        store.SetValue(u"SubmitterPatternMap"_s, u"{@PageURL},url\r\n{@Email},email\r\n{@Name},name"_s);
}

QString SubmissionSites::Domain() const
{
    // The port is part of the domain, because the local server gets its number at run time.
    return u"127.0.0.1:%1"_s.arg(Site.Port());
}

QStringList SubmissionSites::Accepted(const QString &directory) const
{
    QStringList addresses;
    // A name other than Open is taken for the members' directory.
    for (const WebRequest &request :
         Directories.Requests(directory == Open ? u"/open/take"_s : u"/members/take"_s)) {
        if (IsAcceptable(request))
            addresses.append(Field(request, u"url"_s));
    }
    // The order of arrival is lost, which makes comparisons simple; an address accepted twice is
    // listed twice.
    addresses.sort();
    return addresses;
}

QString SubmissionSites::Field(const WebRequest &request, const QString &name)
{
    WebRequest form = request;
    // A posted form has the syntax of a query, so the body "url=x&name=y" is put behind "/?" in a
    // copy and read by Query. Other methods are read from their own address.
    if (request.Method == "POST")
        form.Target = "/?" + request.Body;
    return form.Query(name);
}
