#include "results/PageCache.h"

#include "platform/AppInfo.h"
#include "platform/CommonProcs.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

namespace {
/// A link, too, can lead into the folder.
QString RealPath(const QString &path)
{
    const QFileInfo file(CommonProcs::NormalizePath(path));
    return QFileInfo(file.absolutePath()).canonicalFilePath() + u'/' + file.fileName();
}
} // namespace

QString PageCache::Folder()
{
    return AppInfo::InProgramFolder(u"PageCriticDownloads3"_s);
}

bool PageCache::Holds(const QString &path)
{
    return RealPath(path).startsWith(RealPath(Folder()) + u'/');
}
