/*
 * Looks through /proc for the user's running programs of the family and waits a limited time for
 * them to end. Each look is a new ProcessScan, which keeps the lowest code it met and the
 * processes that may be killed. WaitForPrograms repeats the look until nothing is found or the
 * passes are used up, and kills only when no blocking program is left.
 */
#include "uninstall/ProcessScan.h"

#include <QDir>
#include <QFileInfo>
#include <QHash>
#include <QThread>

#include <algorithm>
#include <csignal>

#include <unistd.h>

using namespace Qt::StringLiterals;

namespace {
// Five looks have four pauses between them: 4 x 2000 ms, eight seconds at most besides the looks
// themselves.
constexpr int Passes = 5;
constexpr int PauseMs = 2000;

ProcessScan::Code CodeOf(const QString &program)
{
    using enum ProcessScan::Code;
    static const QHash<QString, ProcessScan::Code> codes{
        {u"rksched3"_s, Scheduler},   {u"rankora3"_s, MainProgram},   {u"cloakwell3"_s, PageCodeTool},
        {u"tethermark3"_s, LinkTool}, {u"tagwarden3"_s, MetaTagTool}, {u"kvhost"_s, Host},
        {u"kvdnscli"_s, NameServer},  {u"namewell"_s, NameServer},
    };
    // A program that a newer installation has replaced still runs.
    return codes.value(program.section(u'/', -1).remove(" (deleted)"_L1).toLower(), None);
}

bool LiesIn(const QString &path, const QString &folder)
{
    // The added slash keeps "/opt/rankora2/x" out of "/opt/rankora". An empty folder would become
    // "/" and hold everything, so it is excluded.
    return !folder.isEmpty() && path.startsWith(folder + u'/');
}

bool HasFileOpenIn(const QDir &process, const QString &folder)
{
    const QFileInfoList files = QDir(process.filePath(u"fd"_s)).entryInfoList(QDir::Files | QDir::System);
    return std::ranges::any_of(files,
                               [&](const QFileInfo &file) { return LiesIn(file.symLinkTarget(), folder); });
}
} // namespace

ProcessScan::ProcessScan(const QString &prefix, const QString &programFolder)
{
    // The links in /proc show resolved paths, so the folder must be resolved too. If it does not
    // exist the path is empty and matches nothing.
    const QString folder = QFileInfo(programFolder).canonicalFilePath();
    for (const QFileInfo &process : QDir(u"/proc"_s).entryInfoList({u"[0-9]*"_s}, QDir::Dirs)) {
        if (process.ownerId() == geteuid())
            ClassifyProcess(process.fileName().toInt(), prefix, folder);
    }
}

void ProcessScan::ClassifyProcess(int id, const QString &prefix, const QString &programFolder)
{
    const QDir process(u"/proc/%1"_s.arg(id));
    const QString program = QFileInfo(process.filePath(u"exe"_s)).symLinkTarget();
    const Code code = CodeOf(program);
    // The open files are searched only for a known program that was not started from the prefix.
    if (code == None || !(LiesIn(program, prefix) || HasFileOpenIn(process, programFolder)))
        return;
    // None is 0 and would win every comparison, so the first code is taken as it is. A host (6)
    // followed by a scheduler (1) gives 1.
    m_code = m_code == None ? code : std::min(m_code, code);
    if (code >= Host)
        m_endable.append(id);
}

ProcessScan::Code ProcessScan::WaitForPrograms(const QString &prefix, const QString &programFolder)
{
    for (int pass = 1;; ++pass) {
        const ProcessScan scan(prefix, programFolder);
        if (scan.m_code == None || pass == Passes)
            return scan.m_code;
        // The lowest code is a serving one, so no blocking program still needs these processes.
        // The next pass sees whether they are gone.
        if (scan.m_code >= Host) {
            for (const int id : scan.m_endable)
                kill(id, SIGKILL);
        }
        QThread::msleep(PauseMs);
    }
}
