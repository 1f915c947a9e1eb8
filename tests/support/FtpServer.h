#pragma once

#include <QTemporaryDir>
#include <QTimer>

#include <functional>

/// A real FTP server on 127.0.0.1, in another process, with a folder of its own. The user
/// "user" may do everything, "reader" only look; the password of both is "secret word".
///
/// Rules make it misbehave: "STOR b.htm=451 Disk failure" answers a command so, "STOR b.htm="
/// cuts the connection there, "-226" keeps all replies 226 back, "LIST:text" is what every
/// folder's listing reads, in Latin-1, "TLS" demands encryption. An answer 421 is given once, and ends the
/// connection.
class FtpServer {
public:
    explicit FtpServer(const QStringList &rules = {});
    Q_DISABLE_COPY_MOVE(FtpServer)

    int Port() const { return m_port; }
    /// Does the work when the server has kept a reply back for a moment.
    void WhenSilent(const std::function<void()> &work);

    QString File(const QString &name) const;
    /// Puts a file on the server, with the folders that it needs.
    void Add(const QString &name, const QByteArray &content = "x") const;
    /// The content of a file on the server; null when there is none.
    QByteArray Content(const QString &name) const;
    /// Of a server with the rule "TLS"; nobody vouches for it.
    QString CertificateFile() const { return m_folder.filePath(QStringLiteral("certificate")); }

private:
    QTemporaryDir m_folder;
    QTimer m_look;
    int m_port = 0;
};
