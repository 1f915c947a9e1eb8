#pragma once

#include "engines/EngineClass.h"

struct CTopPage {
    QString Url;
    QString Keyword;
    qint16 KeywordIndex = 0;
    qint16 Position = 0;
};

/// The pages that ranked highest in a run, each once for an engine. Engines and pages count from 1;
/// a number outside the table throws RunTimeError.
class CTopPages {
public:
    struct Search {
        QString EngineName;
        QString Keyword;
        QList<CTopPage> TopPages;
    };

    void Clear() { m_engines.clear(); }
    /// With `clearOldData` the searches give their pages up.
    void SetData(QList<Search> &searches, bool clearOldData);
    /// Replaces the jobs by one download for each page. False, after a message, without a folder.
    bool GetList(SearchJobs &jobs, const QString &outputDir) const;
    /// Deletes what those downloads stored.
    void DeleteTopPages(const QString &outputDir, bool deleteDirectories) const;
    /// False, and an empty table, for anything but a whole file of SaveFile.
    bool LoadFile(const QString &path);
    bool SaveFile(const QString &path) const;

    int NumEngines() const { return int(m_engines.size()); }
    QString Engine(int engine) const { return EntryOf(engine).Name; }
    int NumURLs(int engine) const { return int(EntryOf(engine).Pages.size()); }
    QString Url(int engine, int url) const { return PageOf(engine, url).Url; }
    QString Keyword(int engine, int url) const { return PageOf(engine, url).Keyword; }
    int Position(int engine, int url) const { return PageOf(engine, url).Position; }
    /// Below the output folder.
    QString FileName(int engine, int url) const;

private:
    struct Entry {
        QString Name;
        QList<CTopPage> Pages{};
    };

    Entry &AddEngine(const QString &name);
    const Entry &EntryOf(int engine) const;
    const CTopPage &PageOf(int engine, int url) const;
    bool Read(const QByteArray &bytes);

    QList<Entry> m_engines;
};
