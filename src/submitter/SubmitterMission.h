#pragma once

#include "core/Containers.h"
#include "delivery/DeliveryOptions.h"
#include "missions/MissionSeal.h"
#include "submitter/SubmitterLogIns.h"
#include "submitter/SubmitterPage.h"

/// One submitter mission in memory. Fields are named like their keys in the mission file and
/// start with what a file without them gives; passwords are plain.
struct SubmitterMission {
    /// A new mission: the last domain, and the user's last contact, e-mail and report settings.
    static SubmitterMission WithUserDefaults();
    /// The results folder that a new mission for the domain is offered: one that no other has.
    static QString DefaultOutputPath(const QString &domain);
    /// Takes the next free number, unless the mission has one. It names the result files.
    void EnsureMissionID();
    /// With a number and a results folder of its own.
    void BecomeAnotherMission();
    /// For one from another computer, where its results lie in a home folder that is not here.
    void LeaveFormerHome(const QString &file);

    int MissionID = 0;
    double LastRunDate = 0;
    bool NoWarnMultiDomains = false;
    bool WarnedGuidedLimit = false;
    bool DefaultKeywordsSet = false;

    // The site and who submits it
    QString Domain; ///< without "http://" and a last "/"; "https://" stays
    QString Email;
    QString Name;
    QString Language;
    QString Country;
    QString Company;
    QString Address;
    QString City;
    QString State;
    QString Zip;
    QString Telephone;
    QString Fax;
    QString WebSiteType;
    QString UserName;
    QString Password;
    bool AdultContent = false;
    QString Keywords; ///< one a line
    QString WebSiteTitle;
    QString Description;
    CMapString Categories; ///< from an engine to the category chosen there

    // What is submitted
    SubmitterPages Pages; ///< without the recommended rows
    SubmitterLogIns LogIns;
    bool VerifyPageExists = true;
    bool WarnIfTooMany = true;
    bool ResubmitRecommended = false;
    bool SkipRankingUrls = false;
    QString SkipRankingPosition = QStringLiteral("10"); ///< as typed, like the days
    QString SkipRankingDays = QStringLiteral("30");

    // How; times are seconds
    int Timeout = 60;
    int SimulSubmissions = 8;
    bool SlowSubmit = true;
    int MinSubmitDelay = 30;
    int MaxSubmitDelay = 60;
    int Retry = 3;
    int Wait = 15;

    // Results
    QString OutputPath; ///< the results folder, without a last "/"
    bool UserOutputPath = false; ///< the user chose it
    bool Archive = true;
    int ArchiveDays = 90;
    bool ArchiveResults = false; ///< the engines' replies too
    bool HideRankora = false;
    bool IncludeGuidedOnReport = true;
    QString TemplateTheme;
    QString CompanyLogo;
    QString CompanyName;
    QString CompanyWebsite;
    QStringList ProgressList; ///< the last run's lines
    QStringList FailedList;

    DeliveryOptions Delivery;
    bool IncludeSubmissionResults = false; ///< the engines' replies are mailed with the report

    // Not stored
    MissionTrust Trust = MissionTrust::Own; ///< files have a seal for it
};
