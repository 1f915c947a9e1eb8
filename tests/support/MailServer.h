#pragma once

#include <QJsonObject>
#include <QProcess>

/// A real mail server on 127.0.0.1, a process of its own. What it received was read by
/// a MIME reader that is not ours.
///
///     MailServer server({u"--login"_s, u"me:secret"_s});
///     SmtpConnection::Port = server.Port();
///     const QJsonObject message = server.Message();
class MailServer {
public:
    /// Arguments as MailServer.py lists them.
    explicit MailServer(const QStringList &arguments = {});
    ~MailServer();

    quint16 Port() const { return m_port; }
    /// The next message, with from, to, login, encrypted, headers, type, text and files
    /// (in Base64 by name); empty when none arrives.
    QJsonObject Message(int waitMs = 5000);

private:
    QJsonValue NextLine(int waitMs);

    QProcess m_process;
    quint16 m_port = 0;
};
