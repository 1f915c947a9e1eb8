#pragma once

#include <QString>
#include <QStringList>

/// Makes ranking missions out of the template that ships, for the Quick Start wizard.
class ExpressMission {
public:
    ~ExpressMission();

    /// Reads the template into a slot of its own. False, after a message, when that fails:
    /// the plain mission window serves then, now and next time.
    bool LoadExpressTemplate();
    int MissionIndex() const { return m_slot; }

    struct Choices {
        QString Domain;
        QString Title;
        QString Keywords; ///< one a line
        QStringList Engines;
    };
    /// Writes the new mission and returns its path; empty, after a message, on failure.
    QString SaveMission(const Choices &choices);

private:
    int m_slot = -1;
};
