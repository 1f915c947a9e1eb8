/*
 * Looks up the exporter's folder and version in the registry and runs its batch file to the end.
 * The location is looked up first, and its failure keeps the version from being read. RunExport
 * repeats the lookup on each call and starts nothing while the object's error number is set. A
 * start that fails is raised to the caller instead of being returned as 0.
 */
#include "reportstore/LLExporter.h"

#include "platform/CommonProcs.h"
#include "platform/RegistryKey.h"
#include "reportstore/CommonFunctions.h"
#include "reportstore/Failures.h"

#include <QProcess>
#include <QThread>

using namespace Qt::StringLiterals;
using namespace ErrorConstants;
using Failures::Fail;

namespace {
const QString Root = u"HKEY_LOCAL_MACHINE"_s;
const QString MakersKey = uR"(SOFTWARE\JavaSoft\Prefs\com\loglumen\docutil)"_s;
const QString ExportersKey = u"rde"_s;
constexpr int OldestVersion = 7;
/// What the script has started may still be closing its files.
constexpr int SettlingMs = 2000;

QString Preference(const QString &name)
{
    return RegistryKey::GetValue(Root, MakersKey + u'\\' + ExportersKey, name);
}

/// Java preferences have "/" before each capital, and "//" for a separator.
QString UnescapePrefsValue(QString text)
{
    return text.replace(u"//"_s, u"\\"_s).remove(u'/');
}

QString MakeBatchFilePath(const QString &folder)
{
    return CommonFunctions::CleanPath(folder + u"/batch_export.bat"_s);
}
} // namespace

QString LLExporter::RDERootLocation() const
{
    // Keeps the slash at the end. The "0" of a missing exporter has no slash, so the result is
    // empty.
    return RDELocation.left(RDELocation.lastIndexOf(u'/') + 1);
}

void LLExporter::init()
{
    Failures::Attempt(BindError(), [&] {
        setExporterLocation();
        setExporterVersion();
    });
}

int LLExporter::RunExport(const QString &cfgFilePath)
{
    init();
    if (Error()->errNum == 0 && !CommonProcs::FileExists(cfgFilePath))
        Error()->errNum = MissingConfig;
    if (Error()->errNum != 0)
        return 0;

    QProcess exporter;
    // A script that reads its input gets an end of file instead of waiting, as the waits below
    // have no time limit.
    exporter.setStandardInputFile(QProcess::nullDevice());
    exporter.setStandardOutputFile(QProcess::nullDevice());
    exporter.setStandardErrorFile(QProcess::nullDevice());
    exporter.start(RDELocation, {cfgFilePath});
    if (!exporter.waitForStarted(-1))
        Failures::Raise(ErrorNumber::FileNotFound,
                        u"Cannot start %1: %2"_s.arg(RDELocation, exporter.errorString()));
    exporter.waitForFinished(-1);
    QThread::msleep(SettlingMs);
    return 1;
}

void LLExporter::setExporterLocation()
{
    // Set before the checks, so a failure leaves "0" and not the path of an earlier lookup.
    RDELocation = u"0"_s;
    if (!RegistryKey::GetSubKeys(Root, MakersKey).contains(ExportersKey))
        Fail(ExporterCorrupt);
    const QString folder = UnescapePrefsValue(Preference(u"/Install/Path"_s));
    if (folder.isEmpty())
        Fail(ExporterMissing);
    RDELocation = MakeBatchFilePath(folder);
}

void LLExporter::setExporterVersion()
{
    const QString version = Preference(u"/Version"_s);
    // "7.2" gives "7" and passes; "6.9" is replaced by the text for old versions and fails; "8"
    // without a dot is kept, but fails as well.
    RDEVersion = version.section(u'.', 0, 0);
    if (version.isEmpty())
        RDEVersion = u"Registry Did Not Return a Value"_s;
    else if (version.contains(u'.') && RDEVersion.toInt() < OldestVersion)
        RDEVersion = u"Version Older than 7 "_s;
    else if (version.contains(u'.'))
        return;
    Fail(ExporterVersion);
}
