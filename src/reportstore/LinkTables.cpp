/*
 * Compares the files of the links in the control database with the store's present folder and
 * sorts each into one of four states. Check and repair share one loop and differ in what they do
 * with a moved link: the check reports it, the repair writes the new path. A lost link ends the
 * loop in both. The public methods run the loop as an attempt on the object's Error, whose number
 * then gives the answer.
 */
#include "reportstore/LinkTables.h"

#include "reportstore/DBLoader.h"
#include "reportstore/DBTools.h"
#include "reportstore/Failures.h"
#include "reportstore/LinkedTables.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;
using Failures::Fail;

namespace {
const QString LinkCheck = u"privateDbVerifyLinkedTableEntry"_s;

struct Finding {
    // Fine is a file that exists inside the store; Moved, one found at its place in this store;
    // Gone, a path inside the store with no file at either spot; Lost, a path from elsewhere that
    // has no file here.
    enum { Fine, Moved, Gone, Lost } State;
    QString RepairedPath{};
    QString Description{};
};

/// Where the link's file would lie in this store; empty for a file that never lay in one.
QString PlaceIn(const QString &folder, const QString &linkPath)
{
    for (const QString &subfolder : {DBTools::ExportsFolder, DBTools::ExternalDataFolder}) {
        // The last match counts, in case a folder further up has the same name. The tail from the
        // subfolder on is then put behind the present store folder.
        const qsizetype at = linkPath.lastIndexOf(u'/' + subfolder + u'/', -1, Qt::CaseInsensitive);
        if (at >= 0)
            return DBTools::InStore(folder, linkPath.mid(at));
    }
    return {};
}

Finding privateDbVerifyLinkedTableEntry(const QString &folder, const QString &linkPath)
{
    if (linkPath.isEmpty())
        Fail(ErrorConstants::Internal, u"Link table path can not be zero length string."_s);
    // With the slash, a neighbour such as "/data/store2" does not count as inside "/data/store".
    const bool inside = linkPath.startsWith(folder + u'/');
    if (inside && QFile::exists(linkPath))
        return {Finding::Fine};
    // Looked for first: the old links of a store that has moved up a folder are inside it too.
    const QString place = PlaceIn(folder, linkPath);
    const QString start = u"Link path=[%1] is missing current data store path, "_s.arg(linkPath);
    if (QFile::exists(place))
        return {Finding::Moved, place, start + u"repaired path=[%1]"_s.arg(place)};
    if (inside)
        return {Finding::Gone};
    return {Finding::Lost,
            {},
            start
                + (place.isEmpty() ? u"and is missing expected subfolder name."_s
                                   : u"repaired path not found=[%1]"_s.arg(place))};
}

void Forget(const QString &store, Database &control, const LinkedTables::Link &link, Error &error)
{
    // Link names are cut short, so two reports can have the same; the file tells whose this one is.
    const QVariantList report = control
                                    .Query(u"SELECT ProfileGUID, ReportGUID FROM GetDBLocation "
                                           "WHERE LinkTableName = ? AND DataFileBaseName = ?"_s,
                                           {link.Name, QFileInfo(link.File).completeBaseName()})
                                    .value(0);
    // Without a matching report there is just the link itself to remove.
    if (report.isEmpty())
        LinkedTables::DeleteLinkTable(control, link.Name);
    else
        DBLoader::DeleteReportReferences(store, {report[0].toString(), report[1].toString()}, error);
}
} // namespace

bool LinkTables::hasNeedForLinkTableRepair(const QString &curDataStoreRootPath)
{
    dbVerifyLinkedTableEntries(curDataStoreRootPath);
    // True for a lost link as well, which a repair cannot mend.
    return Error()->errNum > 0;
}

void LinkTables::dbVerifyLinkedTableEntries(const QString &curDataStoreRootPath)
{
    Failures::Attempt(BindError(), [&] { privateDbRepairLinkedTableEntries(curDataStoreRootPath, false); });
}

void LinkTables::dbRepairLinkedTableEntries(const QString &curDataStoreRootPath)
{
    Failures::Attempt(BindError(), [&] { privateDbRepairLinkedTableEntries(curDataStoreRootPath, true); });
}

void LinkTables::privateDbRepairLinkedTableEntries(const QString &store, bool repair)
{
    ::Error &error = *Error();
    if (store.isEmpty()) {
        error.callingFunction = u"privateDbRepairLinkedTableEntries"_s;
        Fail(ErrorConstants::Internal, u"Data store path can not be zero length string."_s);
    }
    // Links are stored with absolute paths, and the test for "inside" compares the beginnings of
    // the texts.
    const QString folder = QFileInfo(DBTools::InStore(store, {})).absoluteFilePath();
    Database control(DBTools::getControlDBFullPath(store));
    // Reported after the loop, so that a lost link further on, which fails at once, takes
    // precedence over a repairable one. Of several moved links the last is described.
    std::optional<Finding> unrepaired;
    for (const LinkedTables::Link &link : LinkedTables::All(control)) {
        const Finding finding = privateDbVerifyLinkedTableEntry(folder, link.File);
        if (finding.State == Finding::Lost) {
            error.callingFunction = LinkCheck;
            Fail(ErrorConstants::LinkLost, finding.Description);
        } else if (finding.State == Finding::Gone) {
            Forget(store, control, link, error);
        } else if (finding.State == Finding::Moved && !repair) {
            unrepaired = finding;
        } else if (finding.State == Finding::Moved) {
            LinkedTables::Repoint(control, link.Name, finding.RepairedPath);
            // The repair is logged as completed and the error then cleared, or a repaired link
            // would still count as a failure.
            error.buildError(ErrorConstants::LinkRepairable, finding.Description);
            error.callingFunction = LinkCheck;
            error.LogError(Error::Completed);
            error.clearErr();
        }
    }
    if (unrepaired)
        Fail(ErrorConstants::LinkRepairable, unrepaired->Description);
}
