#pragma once

#include <QString>
#include <QStringList>

#include <optional>

/// What the engine lists show of a search engine or submission site, each value read at
/// its first use.
class CEngineInfo {
public:
    enum Flag : quint8 { Checked = 1, Preferred = 4 };
    quint8 flags = 0;
    void SetFlag(Flag flag, bool on) { flags = on ? flags | flag : flags & ~flag; }

    QString EngineName() const { return m_name; }
    void SetEngineName(const QString &name);

    float ImportanceSortAdjuster();
    int ImportanceTier();
    int EngineType();
    QString Region();
    QString SubmitLimit();
    void SetSubmitLimit(const QString &limit) { m_submitLimit = limit; }
    QString Popularity();
    QString Comments();
    QString AlexaRating();

    /// The search engines that a submission site feeds; positions count from 1.
    QString SubmissionEngineList(int position);
    QString SubmissionEngineListString();
    int SubmissionEngineListCount();
    /// False for a site that only passes submissions on.
    bool CountThisSubmitterEngine();

private:
    QString Item(const QString &name, const QString &defaultText) const;
    const QStringList &FedEngines();
    QStringList FedEngineValues(const QString &item);

    QString m_name;
    QString m_packName;
    std::optional<float> m_sortAdjuster;
    std::optional<int> m_tier;
    std::optional<int> m_type;
    std::optional<QString> m_region;
    std::optional<QString> m_submitLimit;
    std::optional<QString> m_popularity;
    std::optional<QString> m_comments;
    std::optional<QString> m_alexaRating;
    std::optional<QString> m_fedEngineText;
    std::optional<QStringList> m_fedEngines; ///< from index 1
    std::optional<bool> m_counted;
};
