#pragma once

#include <QHash>
#include <QString>

/// What an engine's definition says of its result pages, with everything that
/// definitions may leave out.
class CEngineConfig {
public:
    /// Selects the engine by its pack name; another one empties the cache.
    void Initialize(const QString &packName);
    QString SearchEngine() const { return m_engine; }

    QString GetValue(const QString &name, const QString &defaultText = {});
    /// The items that are numbers.
    double GetNumber(const QString &name, const QString &defaultText = {});

private:
    QString m_engine;
    QHash<QString, QString> m_cache;
};
