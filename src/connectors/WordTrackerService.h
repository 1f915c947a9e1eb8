#pragma once

#include "settings/ServiceSettings.h"

#include <QStringList>

#include <functional>

/// The partner interface of the keyword research service. Events run during every request.
class WordTrackerService {
public:
    /// `cancelled` ends each request.
    explicit WordTrackerService(const std::function<bool()> &cancelled)
        : m_cancelled(cancelled)
    {
    }

    bool IsSet() const { return m_access.IsSet(); }

    bool ValidateCredentials(const WordTrackerAccount &account);
    QStringList LookupKeywordProjects(const WordTrackerAccount &account);
    QStringList LookupProjectKeywords(const WordTrackerAccount &account);
    /// What the free version keeps for this installation.
    QStringList LookupBasketKeywords();
    /// Why the last request brought no answer; empty when it brought one.
    QString Failure() const { return m_failure; }

    /// Where the user works with the service in a browser.
    QString StartPage(const WordTrackerAccount &account) const;

    /// By which the free version knows this installation. Made at its first use.
    static QString GetUserID();

private:
    using Query = QList<std::pair<QString, QString>>;

    QString Address(const QString &path, const Query &query, const QString &userInfo = {}) const;
    QString Request(const QString &script, const Query &query);
    QString MemberRequest(const QString &script, const WordTrackerAccount &account, const Query &more = {});

    std::function<bool()> m_cancelled;
    WordTrackerAccess m_access = WordTrackerAccess::Load();
    QString m_failure;
};
