#include "download/BrowserHeaders.h"

#include "core/modRankora.h"
#include "platform/HttpXObject.h"

using namespace Qt::StringLiterals;

void AddBrowserHeaders(HttpXObject &http, const QString &engine, const QStringList &without)
{
    QString identity;
    const QString lines =
        modRankora::GETEMULATENETSCAPESTRING(http.Host(), engine, false, http.URL(), true, identity);
    for (const QString &line : lines.split("\r\n"_L1, Qt::SkipEmptyParts)) {
        const QString name = line.section(u':', 0, 0);
        // The request writes its Host line itself.
        if (name.compare("Host"_L1, Qt::CaseInsensitive) != 0 && !without.contains(name, Qt::CaseInsensitive))
            http.Request.Headers.Add(name, line.section(u':', 1).trimmed());
    }
}
