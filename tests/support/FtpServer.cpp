#include "support/FtpServer.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>

using namespace Qt::StringLiterals;

FtpServer::FtpServer(const QStringList &rules)
{
    // The system's Python has the server's package, whichever Python comes first in the path.
    m_process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    m_process.start(u"/usr/bin/python3"_s,
                    QStringList{QStringLiteral(FTP_SERVER_SCRIPT), m_folder.path()} + rules);
    while (!m_process.canReadLine() && m_process.waitForReadyRead(20000)) { }
    m_port = m_process.readLine().trimmed().toInt();
    if (m_port == 0)
        qFatal("The FTP server did not start: is python3-pyftpdlib installed?");
}

FtpServer::~FtpServer()
{
    m_process.closeWriteChannel();
    if (!m_process.waitForFinished(5000))
        m_process.kill();
    m_process.waitForFinished();
}

void FtpServer::Add(const QString &name, const QByteArray &content) const
{
    QDir().mkpath(QFileInfo(File(name)).path());
    QFile file(File(name));
    if (!file.open(QIODevice::WriteOnly) || file.write(content) != content.size())
        qFatal("Cannot write %s", qPrintable(file.fileName()));
}

QByteArray FtpServer::Content(const QString &name) const
{
    QFile file(File(name));
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}
