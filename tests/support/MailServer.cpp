#include "support/MailServer.h"

#include <QElapsedTimer>
#include <QJsonArray>
#include <QJsonDocument>
#include <QTest>

using namespace Qt::StringLiterals;

MailServer::MailServer(const QStringList &arguments)
{
    m_process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    m_process.start(u"/usr/bin/python3"_s, QStringList{QFINDTESTDATA("MailServer.py")} + arguments);
    m_port = quint16(NextLine(20000).toInt());
    if (m_port == 0)
        qFatal("The mail server did not start.");
}

MailServer::~MailServer()
{
    m_process.closeWriteChannel();
    if (!m_process.waitForFinished(2000)) {
        m_process.kill();
        m_process.waitForFinished();
    }
}

QJsonObject MailServer::Message(int waitMs)
{
    return NextLine(waitMs).toObject();
}

QJsonValue MailServer::NextLine(int waitMs)
{
    QElapsedTimer time;
    time.start();
    while (!m_process.canReadLine() && time.elapsed() < waitMs)
        if (!m_process.waitForReadyRead(int(waitMs - time.elapsed())))
            break;
    // A document must be an object or a list.
    return QJsonDocument::fromJson('[' + m_process.readLine() + ']').array().first();
}
