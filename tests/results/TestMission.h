#pragma once

#include "results/ReportMission.h"
#include "support/TestHome.h"

/// A mission whose searches are over: their pages lie in its results folder.
class TestMission : public ReportMission {
public:
    explicit TestMission(const TestHome &home);

    int MissionIndex() const override { return 0; }
    const SearchJobs &MasterSearchList() const override { return m_searches; }
    const CCollectionEx<bool> &SuccessfulSearches() const override { return m_successful; }
    QStringList ProgressLines() const override { return {}; }
    QStringList FailedLines() const override { return {}; }
    int PrepSeconds() const override { return 0; }
    int SearchSeconds() const override { return 0; }
    int ReportSeconds() const override { return 0; }
    void ReportStepDone(double) override { }

    /// A run begins, as the mission's window does it.
    void StartRun(double now);
    /// Each page is one that the engine sent; without any the search has failed.
    SearchJob AddSearch(const QString &engine, const QString &keyword, const QList<QByteArray> &pages);
    void ClearSearches();

private:
    SearchJobs m_searches;
    CCollectionEx<bool> m_successful;
};

/// The shipped engines, and "Test Engine" and "Other Engine", whose pages ResultPage makes.
void DefineTestEngines();
/// "ad:" before an address makes an advertisement.
QByteArray ResultPage(const QStringList &addresses);
