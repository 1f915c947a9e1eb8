#pragma once

#include "core/MailError.h"

#include <QList>
#include <QPointer>
#include <QStringList>

class QSslSocket;
class SmtpConnection;
struct EmailSettings;

/// One message and its way to the mail server. Send lets events run until the server has
/// the message; the status bar shows how far it is.
class CEmail {
public:
    CEmail();
    ~CEmail();
    Q_DISABLE_COPY_MOVE(CEmail)

    /// Server, log-in, addresses and subject as a mission keeps them.
    void Apply(const EmailSettings &settings);

    QString Subject;
    QString Body;
    bool HtmlFormat = false;

    QString SMTPserver;
    /// A user name or password switches it on: a caller that knows better sets it last.
    bool SMTPrequiresAuthentication = false;
    void SetSMTPuserName(const QString &userName);
    void SetSMTPpassword(const QString &password);

    /// Addresses may be written as "My Name" <user@example.com>.
    void SpecifySender(const QString &emailAddress, const QString &name = {});
    void AddRecipient(const QString &emailAddress, const QString &name = {});
    /// No header names them.
    void AddBCCRecipient(const QString &emailAddress, const QString &name = {});
    void ClearRecipients() { m_recipients.clear(); }
    /// Throws RunTimeError for a file that is missing or empty.
    void AddAttachment(const QString &file);
    void ClearAttachments() { m_attachments.clear(); }

    /// How the bytes of a log-in are made.
    struct PasswordForm {
        QString Password;
        QString (*Encode)(const QString &text);
    };

    /// The socket to use instead of one of its own.
    void WinsockControl(QSslSocket *socket);

    /// Throws RunTimeError when the server did not take the message, or not for all recipients; quietly,
    /// only ErrorNumber and ErrorDescription tell it. A message aborted before its end always throws.
    void Send(bool quiet = false);
    void Abort();

    int ErrorNumber() const { return m_errorNumber; }
    const QString &ErrorDescription() const { return m_errorDescription; }

private:
    struct Address {
        QString Name; ///< in double quotes
        QString Mailbox;
        bool IsRefused = false; ///< by the server, for the message under way
    };
    static Address NormalizeAddress(const QString &emailAddress, const QString &name);

    void Converse();
    void Greet();
    void AuthenticateLogin();
    void SecureLogin();
    bool LogIn();
    bool LogIn(const PasswordForm &form, bool plain);
    void NameRecipients();
    void NameRecipient(Address &recipient);
    void EndMessage();
    QString LogInAdvice() const;
    QString SilentPortText() const;
    QString ServerAnswer() const;
    /// With the server's answer below the text.
    RunTimeError ServerFailure(int number, const QString &text) const;
    RunTimeError NoGreetingFailure() const;
    RunTimeError NotReceivedFailure() const;
    RunTimeError RefusedFailure(int number, const QStringList &introduction = {}) const;
    void SendMessage();
    QByteArray BuildHeaders();
    QByteArray TextType() const;
    QByteArray BodyBytes() const;
    QByteArray AttachmentHeader(const QString &file) const;
    void SendAttachments();
    void SendPiece(const QByteArray &bytes);
    void TestAbort() const;
    void TestConnection() const;

    QString m_userName;
    QString m_password;
    QByteArray m_secret; ///< what the log-in has sent last
    Address m_sender;
    QList<Address> m_recipients;
    QList<Address> m_blindCopies;
    QStringList m_refusals; ///< the server's answers
    QStringList m_attachments;
    QByteArray m_boundary;

    QPointer<QSslSocket> m_socket;
    SmtpConnection *m_connection = nullptr; ///< only while Send runs
    int m_errorNumber = 0;
    QString m_errorDescription;
};
