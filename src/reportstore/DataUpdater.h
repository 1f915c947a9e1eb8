#pragma once

#include "reportstore/ErrorOwner.h"

#include <QDateTime>

class LLAppTimer;
class Meta;

/// Fills a store with exported reports, and empties it. Where an Error is given as oError, the
/// outcome is left there.
class Q_DECL_EXPORT DataUpdater : public VersionedObject {
    Q_OBJECT
    Q_PROPERTY(QString profileguid MEMBER profileguid)
    Q_PROPERTY(QString internalreportguid MEMBER internalreportguid)
    Q_PROPERTY(QString LrcReportGuid MEMBER LrcReportGuid)
    Q_PROPERTY(QString datastoreloc MEMBER datastoreloc)
public:
    /// The report and the store that were handled last.
    QString profileguid;
    QString internalreportguid;
    QString LrcReportGuid;
    QString datastoreloc;

    Q_INVOKABLE void BuildMissingDataStoreObjects(const QString &store);
    /// Has the exporter serve a request in temp/RDE_Requests, and loads its results. cfgFileName
    /// becomes the name of their settings file.
    Q_INVOKABLE void UpdateLLData(QString store, QString &cfgFileName, QObject *oError = nullptr);
    Q_INVOKABLE void ClearAllLLData(const QString &profile, const QString &internalReport,
                                    const QString &store, QObject *oError = nullptr);
    /// The period of that type that begins on StartDate, whatever its end; with the type "*", all.
    Q_INVOKABLE void ClearLLData(const QString &profile, const QString &internalReport, const QString &store,
                                 const QString &PeriodType, const QDateTime &StartDate,
                                 const QDateTime &EndDate, QObject *oError = nullptr);
    /// Loads an export in temp/RDE_Results, named by its settings file, and deletes its files. After a
    /// failure they stay, and each period has all its old rows or all its new ones.
    Q_INVOKABLE void LoadLLData(QString store, const QString &cfgFileName, QObject *oError = nullptr);

    Q_INVOKABLE QString Translate_LrcReportGuidToInternalReportGuid(const QString &guid) const;
    Q_INVOKABLE QString Translate_InternalReportGuidToLrcReportGuid(const QString &guid) const;

private:
    void Begin(const QString &operation, const QString &store, const QString &cfgFileName);
    void SetValuesFromConfig(const QString &file);
    bool KeepsFiles();

    void PrepareRequest(const QString &request, LLAppTimer &timer);
    void CleanCfgFile_PreRDEProcess(const QString &request);

    void CheckExport(const QString &config, LLAppTimer &timer);
    void ParseMeta(Meta &meta, LLAppTimer &timer) const;
    void EnterReport(const Meta &meta, LLAppTimer &timer);

    QString m_exportType;
    std::optional<bool> m_debugMode;
};
