/*
 * Names the files of one export, which share a stem made of two cleaned GUIDs in the store's
 * results folder. The names all pass through Path, so Delete can find the files by the stem alone.
 */
#include "reportstore/ExportFiles.h"

#include "platform/CommonProcs.h"
#include "reportstore/CommonFunctions.h"
#include "reportstore/DBTools.h"
#include "reportstore/FileFunctions.h"

#include <QFile>

using namespace Qt::StringLiterals;
using CommonFunctions::CleanGuid;

ExportFiles::ExportFiles(const QString &store, const QString &profileGuid, const QString &serverReportGuid)
    : m_store(store)
    , m_stem(CleanGuid(profileGuid) + u'_' + CleanGuid(serverReportGuid) + u'_')
{
}

QString ExportFiles::Config() const
{
    return Path(u"cfg.ini"_s);
}

QString ExportFiles::Metadata() const
{
    return Path(u"meta.csv"_s);
}

QString ExportFiles::Help() const
{
    return Path(u"help.txt"_s);
}

QString ExportFiles::Data(int bucket) const
{
    return Path(u"data%1.csv"_s.arg(bucket));
}

QString ExportFiles::Pattern() const
{
    return Path(u"*"_s);
}

// Goes by the stem, so data files of any bucket number are included. A file that cannot be removed
// is passed over without an error.
void ExportFiles::Delete() const
{
    for (const QString &file : FileFunctions::MatchingFiles(CommonProcs::GetFolder(Pattern()), m_stem + u'*'))
        QFile::remove(file);
}

QString ExportFiles::Path(const QString &ending) const
{
    return DBTools::InStore(m_store, DBTools::ResultsFolder, m_stem + ending);
}
