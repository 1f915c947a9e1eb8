#pragma once

#include "support/WebServer.h"

#include <QStringList>

class KeyedDataFile;

/// The user's web site and two directories that take submissions of its pages.
///
///     SubmissionSites sites;
///     sites.AddDefinitions(GlobalModule::SubmitterEngineStore);
///     mission.Domain = sites.Domain();
///     mission.SlowSubmit = false; // else half a minute passes between two requests
///     ...
///     QCOMPARE(sites.Accepted(SubmissionSites::Open), {sites.PageUrl(u"tea.htm"_s)});
///
/// The site has every page but those with "missing" or "notfound" in their name. Both directories
/// recommend 40 pages a day and reject addresses with "spam" in them.
class SubmissionSites {
public:
    /// Has a form (/open/add), whose ticket must come back (/open/take) with the form's cookie.
    static inline const QString Open = QStringLiteral("Open Index");
    /// Wants an account (/members/login, /members/enter), and with each page (/members/take) the
    /// site's title, description, keywords and category.
    static inline const QString Members = QStringLiteral("Members Index");
    static inline const QString UserName = QStringLiteral("anna");
    static inline const QString Password = QStringLiteral("tea & 100% more");

    SubmissionSites();

    /// Makes the two the submitter's only engines.
    void AddDefinitions(KeyedDataFile &store) const;

    QString Domain() const;
    QString PageUrl(const QString &page) const { return Site.Url(u'/' + page); }
    /// The addresses that a directory has taken, sorted.
    QStringList Accepted(const QString &directory) const;
    /// A decoded field of a submission or log-in.
    static QString Field(const WebRequest &request, const QString &name);

    WebServer Site;
    WebServer Directories;
};
