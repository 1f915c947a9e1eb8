#include "core/CZip.h"

#include "platform/CommonProcs.h"

#include <QFile>
#include <QFileInfo>

#include <zip.h>

#include <memory>

using namespace Qt::StringLiterals;

namespace {
constexpr zip_uint32_t CompressionLevel = 3;

bool AddFile(zip_t *archive, const QString &path)
{
    const QFileInfo file(path);
    if (!file.isFile() || !file.isReadable())
        return false;
    zip_source_t *source = zip_source_file(archive, QFile::encodeName(path).constData(), 0, -1);
    if (!source)
        return false;
    const zip_int64_t index = zip_file_add(archive, file.fileName().toUtf8().constData(), source,
                                           ZIP_FL_OVERWRITE | ZIP_FL_ENC_UTF_8);
    if (index < 0) {
        zip_source_free(source);
        return false;
    }
    return zip_set_file_compression(archive, zip_uint64_t(index), ZIP_CM_DEFLATE, CompressionLevel) == 0;
}
} // namespace

bool CZip::ZipFile(const QString &inputFiles, const QString &archive)
{
    const QStringList files = inputFiles.split(u'|', Qt::SkipEmptyParts);
    if (files.isEmpty())
        return false;
    // Closing writes everything beside the archive; until then nothing has changed.
    std::unique_ptr<zip_t, decltype(&zip_discard)> zip(
        zip_open(QFile::encodeName(CommonProcs::NormalizePath(archive)).constData(), ZIP_CREATE, nullptr),
        zip_discard);
    if (!zip)
        return false;
    for (const QString &file : files) {
        if (!AddFile(zip.get(), CommonProcs::NormalizePath(file)))
            return false;
    }
    if (zip_close(zip.get()) != 0)
        return false;
    zip.release();
    return true;
}
