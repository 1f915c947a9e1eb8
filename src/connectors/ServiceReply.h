#pragma once

#include <QString>

#include <functional>

/// What an outside service answered. An error page and half an answer are none.
struct ServiceReply {
    QString Text{};
    QString Failure{}; ///< why there is no text, in a sentence for the user

    /// Events run meanwhile, and `cancelled` ends the request. The credentials are "user:password".
    static ServiceReply Fetch(const QString &address, const std::function<bool()> &cancelled,
                              const QString &credentials = {});
    /// In place of an answer that something else has given, such as the page on which a network wants a
    /// log-in.
    static ServiceReply Foreign(const QString &service);
    bool IsWebPage() const;
};

/// The message, and below it the cause when there is one.
QString WithCause(const QString &message, const QString &cause);
