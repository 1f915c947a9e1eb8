#pragma once

#include "core/RecordFormat.h"
#include "results/CReportsResults.h"

#include <QByteArray>

class CFile;

/// A history record file: the results of one or many runs, one record each.
/// Damaged stretches are passed over, so that every whole record can be read.
class CReportsDataFile {
public:
    CReportsDataFile();
    ~CReportsDataFile();
    Q_DISABLE_COPY_MOVE(CReportsDataFile)

    /// A missing file is created. False for a file of another kind, which stays untouched.
    bool OpenDataFile(const QString &sFilename);
    void CloseDataFile();

    /// Reads on until the answer is False. Fields that a record lacks keep their value.
    bool GetNextResult(CReportsResult &oResult);
    void ReadResultsData(CReportsResults &oResults);
    /// Whether anything that was passed over so far was no whole record.
    bool IsDamaged() const { return m_damaged; }

    /// Appends. False, and the file as it was, when it could not be written.
    bool WriteNextResult(const CReportsResult &oResult);
    bool WriteResultsData(const CReportsResults &oResults);
    /// Appends another file's records but those of one day. Lets events run meanwhile.
    bool CopyRecords(CReportsDataFile &source, double exceptDay);

private:
    bool HasMore();
    bool NextRecord();
    bool NextStored(QString &date, QByteArray &behindName);
    bool Append(const QByteArray &records, int count);

    std::unique_ptr<CFile> m_File;
    QByteArray m_bytes; ///< the part of the file that is being read
    qsizetype m_nReadPosition = 0; ///< in these bytes
    qint64 m_nextPart = 0; ///< its place in the file, -1 when there is none
    RecordFormat::Record m_record; ///< the last one read
    int m_nResultCount = 0;
    bool m_damaged = false;
};
