#include "core/PageKey.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

namespace {
QString WithoutPrefixes(const QString &address)
{
    static const QRegularExpression prefixes(uR"(^(?:https?://)?(?:www\.)?)"_s,
                                             QRegularExpression::CaseInsensitiveOption);
    return QString(address).remove(u'"').trimmed().remove(prefixes);
}
} // namespace

QString PageKey::Of(const QString &address)
{
    const QString page = WithoutPrefixes(address);
    return page.endsWith(u'/') ? page.chopped(1) : page;
}

QStringList PageKey::Spellings(const QString &address)
{
    const QString key = Of(address);
    QStringList spellings;
    for (const QString &scheme : {u""_s, u"http://"_s, u"https://"_s}) {
        for (const QString &page : {key, QString(u"www."_s + key)})
            spellings << scheme + page << scheme + page + u'/';
    }
    return spellings;
}

std::optional<QString> PageKey::PathBelow(const QString &domain, const QString &address)
{
    const QString home = Of(domain) + u'/';
    const QString page = WithoutPrefixes(address);
    if (domain.isEmpty() || !QString(page + u'/').startsWith(home, Qt::CaseInsensitive))
        return std::nullopt;
    return page.mid(home.size());
}
