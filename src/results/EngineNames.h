#pragma once

#include <QHash>
#include <QString>

struct MissionDataType;

/// The names that the mission's engines have now. Results of earlier days can hold others.
class EngineNames {
public:
    explicit EngineNames(const MissionDataType &mission);
    QString Present(const QString &name) const { return m_present.value(name.toLower(), name); }

private:
    QHash<QString, QString> m_present; ///< by the former one in small letters
};
