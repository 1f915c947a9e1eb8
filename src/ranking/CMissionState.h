#pragma once

#include <QSet>
#include <QString>
#include <QStringList>

struct MissionDataType;
enum class RunPurpose;

/// Which searches of a run are done. A run that ends without completing leaves them in a
/// file beside the mission, so that the next one can go on from there.
class CMissionState {
public:
    explicit CMissionState(RunPurpose purpose)
        : m_purpose(purpose)
    {
    }
    /// Writes the file unless the mission was completed.
    ~CMissionState();
    Q_DISABLE_COPY_MOVE(CMissionState)

    /// Takes the file of the run before; it counts when the mission asks for the same searches.
    void ReadSavedState(int missionIndex);
    /// From now on this run's own searches are recorded.
    void BeginRecording();

    /// Whether the earlier run's searches can be left out of a run of that many.
    bool CanContinueLastRun(int searchCount) const;
    double LastRunDate() const { return m_canContinue ? m_saved.RunDate : 0; }
    QStringList ListCompletedSearches() const { return m_canContinue ? m_saved.Completed : QStringList(); }

    /// Whether the engine had more pages for that search than were wanted.
    bool HadMore(const QString &description) const { return m_saved.WithMorePages.contains(description); }

    void SearchCompleted(const QString &description, bool hadMorePages = false);
    void MissionCompleted() { m_completed = true; }

    /// Makes the mission's next run take every page that an earlier one has fetched today.
    static void CreatePauseState(int missionIndex);

private:
    struct State {
        QString DomainName;
        QString SearchKeywords;
        int SearchKeywordsCheck = 0;
        QString SearchURLs;
        int SearchURLsCheck = 0;
        int SearchURLsCheck2 = 0;
        QStringList PickedEngines;
        QStringList Completed{};
        double RunDate = 0;
        // Earlier versions neither write nor read what follows.
        int SearchMatches = 0;
        QString OutputPath;
        int Purpose = 0;
        QSet<QString> WithMorePages{}; ///< of those completed

        bool Fits(const State &other) const;
        QByteArray ToBytes() const; ///< null when a text is too long for the file
        static bool FromBytes(const QByteArray &bytes, State &state);
    };
    State Of(const MissionDataType &mission) const;

    const RunPurpose m_purpose;
    QString m_filename;
    int m_missionIndex = -1;
    State m_saved;
    State m_current;
    bool m_canContinue = false;
    bool m_recording = false;
    bool m_completed = false;
};
