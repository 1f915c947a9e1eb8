#include "submitter/UnreportedSubmissions.h"

#include "engines/StoredPages.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/StoredBytes.h"

using namespace Qt::StringLiterals;
using namespace StoredBytes;

namespace {

// The mark, the results folder, the number of entries; then address, engine, reply file and time of each.
constexpr QByteArrayView Mark = "SubmitterState002";

CSubmitterRecords::List Parse(const QByteArray &bytes)
{
    if (!bytes.startsWith(Mark))
        return {};
    const char *at = bytes.cbegin() + Mark.size();
    const char *const end = bytes.cend();
    qint32 length = 0;
    if (!TakeNumber(at, end, length) || length < 0 || length > end - at)
        return {};
    const QString folder = QString::fromUtf8(at, length);
    at += length;

    qint32 count = 0;
    TakeNumber(at, end, count);
    CSubmitterRecords::List records;
    while (records.size() < count) {
        QByteArrayView url, engine, file;
        double when = 0;
        if (!TakeBytes(at, end, url) || !TakeBytes(at, end, engine) || !TakeBytes(at, end, file)
            || !TakeNumber(at, end, when))
            return {};
        records.append({.Url = ToText(url),
                        .Engine = ToText(engine),
                        .ResultsFile = CommonProcs::PathJoin(folder, ToText(file)),
                        .ResultCode = CSubmitterRecord::Submitted,
                        .DateSubmitted = when});
    }
    return records;
}
} // namespace

UnreportedSubmissions::UnreportedSubmissions(const QString &missionFile)
{
    const QString extension = u"_smi"_s;
    if (missionFile.size() <= extension.size())
        return;
    m_path = missionFile.chopped(extension.size()) + extension;
    if (CommonProcs::FileExists(m_path))
        m_records = Parse(StoredPages::ReadBytes(m_path));
}

void UnreportedSubmissions::Save() const
{
    if (m_path.isEmpty() || m_records.isEmpty())
        return;

    const QByteArray folder = CommonProcs::GetFolder(m_records.last().ResultsFile).toUtf8();
    QByteArray bytes = Mark.toByteArray();
    AppendNumber(bytes, qint32(folder.size()));
    bytes += folder;
    AppendNumber(bytes, qint32(m_records.size()));
    for (const CSubmitterRecord &entry : m_records) {
        AppendText(bytes, entry.Url);
        AppendText(bytes, entry.Engine);
        AppendText(bytes, CommonProcs::GetFileName(entry.ResultsFile));
        AppendNumber(bytes, entry.DateSubmitted);
    }
    if (const QString cause = CommonProcs::ReplaceFile(m_path, bytes); !cause.isEmpty())
        throw RunTimeError(ErrorNumber::PathFileAccess, u"UnreportedSubmissions"_s,
                           u"Cannot write %1: %2"_s.arg(m_path, cause));
}

void UnreportedSubmissions::Clear()
{
    m_records.clear();
    if (!m_path.isEmpty())
        CommonModule::RemoveFile(m_path, true);
}
