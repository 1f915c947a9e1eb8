#pragma once

#include "core/CDataStore.h"

/// What a folder of an FTP server has got from here. Most reports of a results folder stay as they are: only
/// those that the server lacks, or that were made anew, need to be sent.
class SentFiles {
public:
    explicit SentFiles(const QString &serverFolder);

    /// Whether the last file of this name that was sent there had the same content.
    bool Contains(const QString &path) const;
    void Add(const QString &path);
    /// Whether reports were let in there before, even if that upload broke off.
    bool TakesReports() const;
    void TakeReports();
    /// What is lost is sent once more.
    void Save();

private:
    CDataStore m_store;
};
