#include "support/FtpServer.h"
#include "support/TestCertificate.h"
#include "support/WholeFiles.h"

#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <QJsonArray>
#include <QJsonDocument>
#include <QProcess>

using namespace Qt::StringLiterals;

namespace {
/// One process for all servers of a test program: most tests take less time than its start.
QProcess &Servers()
{
    static QProcess *const process = [] {
        auto *started = new QProcess;
        started->setProcessChannelMode(QProcess::ForwardedErrorChannel);
        // The system's Python has the server's package, whichever Python comes first in the path.
        started->start(u"/usr/bin/python3"_s, {QStringLiteral(FTP_SERVER_SCRIPT)});
        qAddPostRoutine([] {
            Servers().closeWriteChannel();
            Servers().waitForFinished(5000);
            delete &Servers();
        });
        return started;
    }();
    return *process;
}
} // namespace

FtpServer::FtpServer(const QStringList &rules)
{
    QDir(m_folder.path()).mkdir(u"files"_s);
    if (rules.contains(u"TLS"_s))
        WriteTestCertificate(CertificateFile(), m_folder.filePath(u"key"_s));
    QJsonArray order = QJsonArray::fromStringList(rules);
    order.prepend(m_folder.path());
    Servers().write(QJsonDocument(order).toJson(QJsonDocument::Compact) + '\n');
    while (!Servers().canReadLine() && Servers().waitForReadyRead(20000)) { }
    m_port = Servers().readLine().trimmed().toInt();
    if (m_port == 0)
        qFatal("The FTP server did not start: is python3-pyftpdlib installed?");
}

void FtpServer::WhenSilent(const std::function<void()> &work)
{
    QObject::connect(&m_look, &QTimer::timeout, &m_look, [this, work] {
        if (!QFile::exists(m_folder.filePath(u"silent"_s)))
            return;
        m_look.stop();
        QTimer::singleShot(100, &m_look, work);
    });
    m_look.start(20);
}

QString FtpServer::File(const QString &name) const
{
    return m_folder.filePath(u"files/"_s + name);
}

void FtpServer::Add(const QString &name, const QByteArray &content) const
{
    WriteAll(File(name), content);
}

QByteArray FtpServer::Content(const QString &name) const
{
    return ReadAll(File(name));
}
