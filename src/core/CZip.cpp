#include "core/CZip.h"

#include "platform/CommonProcs.h"

#include <QFile>

#include <sys/stat.h>
#include <unistd.h>
#include <zip.h>

#include <memory>

using namespace Qt::StringLiterals;

namespace {
constexpr zip_uint32_t CompressionLevel = 3;
constexpr double ProgressStep = 0.001;

bool AddFile(zip_t *archive, const CZip::Entry &file)
{
    const QByteArray path = QFile::encodeName(file.Path);
    struct stat status = {};
    if (stat(path.constData(), &status) != 0 || !S_ISREG(status.st_mode)
        || access(path.constData(), R_OK) != 0)
        return false;
    zip_source_t *source = zip_source_file(archive, path.constData(), 0, -1);
    if (!source)
        return false;
    const zip_int64_t added =
        zip_file_add(archive, file.Name.toUtf8().constData(), source, ZIP_FL_OVERWRITE | ZIP_FL_ENC_UTF_8);
    if (added < 0) {
        zip_source_free(source);
        return false;
    }
    const auto index = zip_uint64_t(added);
    return zip_set_file_compression(archive, index, ZIP_CM_DEFLATE, CompressionLevel) == 0
        && zip_file_set_external_attributes(archive, index, 0, ZIP_OPSYS_UNIX, status.st_mode << 16) == 0;
}

void TellProgress(zip_t *, double share, void *progress)
{
    (*static_cast<CZip::Progress *>(progress))(share);
}
} // namespace

QString CZip::Pack(const QList<Entry> &files, const QString &archive, Progress progress)
{
    // Closing writes everything beside the archive; until then nothing has changed.
    std::unique_ptr<zip_t, decltype(&zip_discard)> zip(
        zip_open(QFile::encodeName(archive).constData(), ZIP_CREATE, nullptr), zip_discard);
    if (!zip)
        return u"Cannot open %1."_s.arg(archive);
    for (const Entry &file : files) {
        if (!AddFile(zip.get(), file))
            return u"Cannot read %1."_s.arg(file.Path);
    }
    if (progress)
        zip_register_progress_callback_with_state(zip.get(), ProgressStep, TellProgress, nullptr, &progress);
    if (zip_close(zip.get()) != 0)
        return QString::fromLocal8Bit(zip_strerror(zip.get()));
    zip.release();
    return {};
}

bool CZip::ZipFile(const QString &inputFiles, const QString &archive)
{
    QList<Entry> files;
    for (const QString &file : inputFiles.split(u'|', Qt::SkipEmptyParts)) {
        const QString path = CommonProcs::NormalizePath(file);
        files.append({path, CommonProcs::GetFileName(path)});
    }
    return !files.isEmpty() && Pack(files, CommonProcs::NormalizePath(archive)).isEmpty();
}
