#pragma once

#include <QHash>
#include <QString>

#include <utility>

/// What an engine's definition says of its result pages, with everything that
/// definitions may leave out.
class CEngineConfig {
public:
    /// Selects the engine by its pack name; another one empties the cache.
    void Initialize(const QString &packName);
    QString SearchEngine() const { return m_engine; }

    /// Each caller gets its own default for a missing item.
    QString GetValue(const QString &name, const QString &defaultText = {});
    double GetNumber(const QString &name, const QString &defaultText = {});

private:
    QString Read(const QString &name, const QString &defaultText);
    QString ReadNoMatchesFound(const QString &defaultText) const;
    QString JoinWithRegular(const QString &name, const QString &value);

    QString m_engine;
    QHash<std::pair<QString, QString>, QString> m_cache; ///< by name and default
};
