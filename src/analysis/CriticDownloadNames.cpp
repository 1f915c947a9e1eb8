#include "analysis/CriticDownload.h"
#include "analysis/ModAnalyzer.h"
#include "core/Digests.h"
#include "core/GlobalModule.h"
#include "core/modRankora.h"
#include "platform/AppInfo.h"
#include "platform/CommonProcs.h"
#include "platform/TextFunctions.h"
#include "results/PageCache.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

namespace {
constexpr qsizetype LongestPath = 220;

/// An address's path as folders and a file of ours.
struct LocalPath {
    QString Folders; ///< empty, or ends with "/"
    QString Stem;
    QString Extension;
};

QString PREPROCESS(QString name)
{
    static const QRegularExpression unfit(uR"(&[^;]{0,6};|[\x00-\x1f/\\:*?"<>|])"_s);
    return name.remove(unfit).trimmed();
}

/// The address comes from outside: nothing of it may lead out of the folder.
LocalPath ParseUrlPathParts(const QString &path)
{
    QStringList segments = path.split(u'/');
    const QString last = segments.takeLast();
    const QString name = modRankora::FindWebPageExtension(last) > 0 ? last : QString();
    LocalPath local{{}, PREPROCESS(name.section(u'.', 0, 0)), u'.' + name.section(u'.', 1)};
    if (local.Stem.isEmpty())
        local.Stem = u"default"_s;
    if (const QString extension = local.Extension.toLower(); extension != u".htm" && extension != u".html")
        local.Extension = u".htm"_s;
    for (const QString &segment : std::as_const(segments)) {
        if (const QString folder = PREPROCESS(segment); folder.count(u'.') < folder.size())
            local.Folders += folder + u'/';
    }
    return local;
}

/// Whether another page of the host could get the same folders and name.
bool IsAmbiguous(const CommonProcs::UrlParts &url, const LocalPath &local)
{
    const QString folder = u'/' + local.Folders;
    return url.Port != 0 || !url.Query.isEmpty() || !url.Fragment.isEmpty()
        || !(url.Path.isEmpty() || url.Path == folder || url.Path == folder + local.Stem + local.Extension);
}

QString DigestFolder(const QString &text)
{
    return CHashMD5::DigestStrToHexStr(text) + u'/';
}

/// Answers with the folder that could be made, if any.
QString MakeFolder(const QString &base, const QString &folder)
{
    for (const QString &path : {folder, base + DigestFolder(folder)}) {
        if (CommonProcs::CreateFolderPath(path))
            return path;
    }
    return {};
}
} // namespace

QString ModAnalyzer::HostOf(const QString &address)
{
    static const QRegularExpression host(u"^(?:https?://)?([^/?#]*)"_s,
                                         QRegularExpression::CaseInsensitiveOption);
    return host.match(address.trimmed()).captured(1);
}

QString ModAnalyzer::MAKESHORTDOMAINNAME(const QString &domain)
{
    static const QRegularExpression dropped(uR"(^.*?www|[./\\%?=&:])"_s,
                                            QRegularExpression::CaseInsensitiveOption);
    return domain.trimmed().remove(dropped);
}

QString ModAnalyzer::ReportFileName(const QString &domain, const QString &page)
{
    constexpr qsizetype ReadableLength = 60;
    const QString name = MAKESHORTNAME(page.contains("://"_L1) ? page : CommonProcs::GetFileName(page));
    // Many pages have the same last name, or none.
    const QString file = STRIPCOMMAS(CommonProcs::RemoveExtension(name).left(ReadableLength)) + u'_'
        + CHashMD5::DigestStrToHexStr(page).left(8).toLower() + u".htm"_s;
    const QString folder = AppInfo::InProgramFolder(u"PageCriticResults/"_s + MAKESHORTDOMAINNAME(domain));
    return CommonProcs::PathJoin(folder, file);
}

QString ModAnalyzer::GetDownloadFileName(const QString &address, const QString &mainPageDomain)
{
    const CommonProcs::UrlParts url =
        CommonProcs::ParseUrl(address.contains(u"://") ? address : u"http://"_s + address);
    LocalPath local = ParseUrlPathParts(url.Path);
    const QString base = PageCache::Folder() + u'/';
    const QString digest = DigestFolder(address);
    const auto fits = [&](const QString &folder) {
        return folder.size() + local.Stem.size() + local.Extension.size() < LongestPath;
    };

    QStringList pieces{MAKESHORTDOMAINNAME(mainPageDomain) + u'/'};
    if (!TextFunctions::SameText(url.Host, mainPageDomain))
        pieces += MAKESHORTDOMAINNAME(url.Host) + u'/';
    pieces += local.Folders;
    pieces.removeAll(u"/"_s);
    QString folder = base + pieces.join(u"") + (IsAmbiguous(url, local) ? digest : QString());
    // The digest stands for whatever is left out.
    for (; !fits(folder) && !pieces.isEmpty(); folder = base + pieces.join(u"") + digest)
        pieces.removeLast();
    if (!fits(folder)) {
        folder = base;
        local.Stem = digest.chopped(1);
    }
    folder = MakeFolder(base, folder);
    return folder.isEmpty() ? QString() : folder + local.Stem + local.Extension;
}
