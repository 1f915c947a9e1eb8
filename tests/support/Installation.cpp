#include "support/Installation.h"

#include <QProcess>

using namespace Qt::StringLiterals;

Installation::Installation(bool staged)
    : m_prefix(m_folder.filePath(staged ? u"usr"_s : u"my programs"_s))
{
    QFile::setPermissions(m_folder.path(),
                          QFile::permissions(m_folder.path()) | QFile::ReadOther | QFile::ExeOther);
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert(u"DESTDIR"_s, staged ? m_folder.path() : QString());
    QProcess cmake;
    cmake.setProcessEnvironment(environment);
    cmake.start(QStringLiteral(CMAKE_COMMAND),
                {u"--install"_s, QStringLiteral(BUILD_FOLDER), u"--prefix"_s, staged ? u"/usr"_s : m_prefix});
    if (!cmake.waitForFinished(-1) || cmake.exitCode() != 0)
        qFatal("Cannot install: %s", cmake.readAllStandardError().constData());
}
