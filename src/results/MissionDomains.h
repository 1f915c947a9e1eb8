#pragma once

#include <QStringList>

struct MissionDataType;

/// The domains that a mission reports on, and which address belongs to whom.
class MissionDomains {
public:
    explicit MissionDomains(const MissionDataType &mission);

    /// The user's domains and the competitors', separated by commas.
    const QString &All() const { return m_all; }

    bool IsUserDomainUrl(const QString &address) const;
    /// A competitor's domain stands for itself only, not for the names below it.
    bool IsCompetitorUrl(const QString &address) const;

    /// The address with the "www.", and the spelling of the host, with which the user entered it.
    QString AsEntered(const QString &address) const;

private:
    QStringList m_entries; ///< as entered
    QStringList m_user; ///< in capitals, without "www."
    QStringList m_competitors;
    QString m_all;
};
