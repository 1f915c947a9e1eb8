#include "download/CCookies.h"

#include "platform/CommonProcs.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

/// The value of an attribute such as "path=/"; null when there is none.
QString Attribute(const QString &text, const QString &name)
{
    qsizetype start = text.indexOf(name + u'=', 0, Qt::CaseInsensitive);
    if (start < 0)
        start = text.indexOf(name + " ="_L1, 0, Qt::CaseInsensitive);
    if (start < 0)
        return {};
    start = text.indexOf(u'=', start) + 1;
    qsizetype end = text.indexOf(u';', start);
    if (end < 0)
        end = text.indexOf(u' ', start);
    return text.sliced(start, (end < 0 ? text.size() : end) - start);
}

/// The folder of a page; a "/" in the query doesn't count.
QString FolderOf(const QString &pagePath)
{
    const QString path = pagePath.section(u'?', 0, 0);
    return path.first(path.lastIndexOf(u'/') + 1);
}

/// Longer paths come first in the header.
int OrderWeight(const QString &path)
{
    if (path == "/"_L1)
        return 0;
    return 4 * CommonProcs::CountOf2(path, u"/"_s) + (path.endsWith(u'/') ? 0 : 2);
}

} // namespace

void CCookies::AddCookie(const QString &sCookie, const QString &sHost, const QString &sPagePath)
{
    const QString pair = sCookie.section(u';', 0, 0);
    const qsizetype equals = pair.indexOf(u'=');
    if (sHost.isEmpty() || sPagePath.isEmpty() || equals < 0)
        return;

    Cookie cookie{pair.first(equals), pair.sliced(equals + 1), FolderOf(sPagePath), u'.' + sHost};
    const QString attributes = sCookie.sliced(qMin(pair.size() + 1, sCookie.size()));
    const QString path = Attribute(attributes, u"path"_s);
    if (!path.isEmpty())
        cookie.Path = path;
    const QString domain = Attribute(attributes, u"domain"_s);
    if (!domain.isEmpty()) {
        const qsizetype innerDot = domain.indexOf(u'.', 1);
        if (innerDot < 0 || innerDot == domain.size() - 1)
            return;
        cookie.Domain = domain.startsWith(u'.') ? domain : u'.' + domain;
        if (!BelongsTo(sHost, cookie.Domain))
            return;
    }

    const auto known = std::find_if(m_cookies.begin(), m_cookies.end(), [&cookie](const Cookie &each) {
        return each.Name == cookie.Name && each.Path == cookie.Path
            && each.Domain.compare(cookie.Domain, Qt::CaseInsensitive) == 0;
    });
    if (known == m_cookies.end())
        m_cookies.append(cookie);
    else
        known->Value = cookie.Value;
}

bool CCookies::BelongsTo(const QString &host, const QString &domain)
{
    const QString name = u'.' + (host.endsWith(u'/') ? host.chopped(1) : host);
    return name.endsWith(domain, Qt::CaseInsensitive);
}

QList<CCookies::Cookie> CCookies::Applying(const QString &host, const QString &pagePath) const
{
    QList<Cookie> applying;
    std::copy_if(m_cookies.begin(), m_cookies.end(), std::back_inserter(applying), [&](const Cookie &cookie) {
        return BelongsTo(host, cookie.Domain)
            && (cookie.Path.isEmpty() || pagePath.isEmpty() || pagePath.startsWith(cookie.Path));
    });
    return applying;
}

QString CCookies::GetCookieString(const QString &sDomain, const QString &sPagePath) const
{
    if (m_cookies.isEmpty())
        return {};
    QList<Cookie> cookies = Applying(sDomain, sPagePath);
    std::stable_sort(cookies.begin(), cookies.end(), [](const Cookie &a, const Cookie &b) {
        return OrderWeight(a.Path) > OrderWeight(b.Path);
    });
    QStringList pairs;
    for (const Cookie &cookie : std::as_const(cookies)) {
        if (!cookie.Value.isEmpty())
            pairs.append(cookie.Name + u'=' + cookie.Value);
    }
    return "Cookie: "_L1 + pairs.join("; "_L1);
}

QString CCookies::GetTotalCookieList() const
{
    QString list;
    for (const Cookie &cookie : m_cookies)
        list +=
            u"%1=%2; domain=%3; path=%4;\r\n"_s.arg(cookie.Name, cookie.Value, cookie.Domain, cookie.Path);
    return list;
}

void CCookies::LoadCookieList(const QString &sList)
{
    for (const QString &line : sList.split("\r\n"_L1, Qt::SkipEmptyParts))
        AddCookie(line, Attribute(line, u"domain"_s), Attribute(line, u"path"_s));
}

void CCookies::Clear()
{
    m_cookies.clear();
    m_backup.reset();
}

int CCookies::Count(const QString &sHost, const QString &sPagePath) const
{
    return int(Applying(sHost, sPagePath).size());
}
