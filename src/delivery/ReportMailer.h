#pragma once

#include "delivery/ReportMail.h"

#include <functional>

class CEmail;
struct EmailSettings;

/// Sends the mails of one mission, one at a time, and knows how the last one went.
class ReportMailer {
public:
    /// Lets events run until the server has the message. For a missing report the user is asked
    /// whether to go on without it. Throws RunTimeError when no mail went out, whatever the cause, or not to
    /// everybody; so the mail is composed in here.
    void Send(const EmailSettings &settings, const std::function<ReportMail()> &compose);
    /// Lets a Send that is under way end with MailError::Aborted.
    void Abort();

    /// The outcome of the last Send in a few words.
    const QString &Status() const { return m_status; }
    /// Whether anybody has it.
    bool HasSent() const { return m_hasSent; }

private:
    CEmail *m_email = nullptr; ///< only while Send runs
    QString m_status;
    bool m_hasSent = false;
};
