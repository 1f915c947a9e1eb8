#include "core/HelpBook.h"

#include "platform/AppInfo.h"
#include "platform/CommonProcs.h"

#include <QFile>
#include <QRegularExpression>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {
QString Folder()
{
    return CommonProcs::PathJoin(AppInfo::ShippedDataFolder(), u"help"_s);
}

QString PathOf(const QString &name)
{
    return CommonProcs::PathJoin(Folder(), name + u".html"_s);
}

QString WithoutMarkup(QString html)
{
    static const QRegularExpression tag(u"<[^>]*>"_s);
    return html.replace(tag, u" "_s).replace("&amp;"_L1, "&"_L1).simplified();
}
} // namespace

namespace HelpBook {

QList<Page> Pages()
{
    static const QRegularExpression heading(u"<h1>(.*?)</h1>"_s);
    QStringList paths;
    CommonProcs::AddFilesToCollection(paths, Folder(), u"*.html"_s);
    QList<Page> pages;
    for (const QString &path : std::as_const(paths)) {
        QFile file(path);
        if (!file.open(QIODevice::ReadOnly))
            continue;
        const QString html = QString::fromUtf8(file.readAll());
        pages.append({path, WithoutMarkup(heading.match(html).captured(1)), WithoutMarkup(html)});
    }
    std::sort(pages.begin(), pages.end(),
              [](const Page &a, const Page &b) { return a.Title.compare(b.Title, Qt::CaseInsensitive) < 0; });
    return pages;
}

QString TopicPath(int topic)
{
    const QString path = PathOf(QString::number(topic));
    return CommonProcs::FileExists(path) ? path : PathOf(QString::number(Overview));
}

QString QuickStartPath()
{
    return PathOf(u"quickstart"_s);
}

QString QuestionsPath()
{
    return PathOf(u"questions"_s);
}
} // namespace HelpBook
