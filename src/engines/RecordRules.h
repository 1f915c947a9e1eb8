#pragma once

#include <QStringList>

class CEngineConfig;
class EngineClass;

/// What an engine's definition says of single records: which are sponsored, which don't
/// count, and how they are cleaned and shown.
class RecordRules {
public:
    explicit RecordRules(CEngineConfig &config);

    bool IsSponsored(const QString &record) const;
    bool IsExcludedRecord(const QString &record, bool sponsored) const;
    /// The record in the form in which addresses are looked for and reports show it.
    QString CleanRecord(const EngineClass &job, const QString &record, bool sponsored) const;
    /// Wraps a clean record in the engine's prefix and suffix. The suffix leaves the record.
    QString Decorate(const EngineClass &job, QString &record, bool sponsored) const;

private:
    QString Item(const QString &name, bool sponsored) const;
    QString ExpandMacros(const EngineClass &job, const QString &rules, const QString &record) const;
    QString ApplyStripRules(const EngineClass &job, const QString &record, const QString &blockRules,
                            const QString &stringRules) const;
    QString WebApiRecord(const QString &record) const;

    CEngineConfig &m_config;
    QStringList m_keptTags; ///< in capitals
    bool m_keepAllTags = false;
};

/// Decodes "%" and two digits, but for characters that would make the text markup.
QString DecodeUrlEscapes(const QString &text);
