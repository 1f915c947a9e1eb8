#pragma once

#include "missions/ReportKind.h"

/// Takes out of one page, line by line, what must not be published. Lines are the file's bytes
/// read as ANSI, so whatever stays is unchanged in any charset.
class PageCleaner {
public:
    virtual ~PageCleaner() = default;

    // These throw RunTimeError.

    /// What a copy of the page holds.
    QByteArray Cleaned(const QString &source);
    void Copy(const QString &source, const QString &destination);

private:
    /// False leaves the line out.
    virtual bool Clean(QString &line) = 0;
};

/// For pages with blocks between <!--BeginName--> and <!--EndName-->, which may span lines.
class BlockCleaner : public PageCleaner {
protected:
    explicit BlockCleaner(const ReportOptions &options);

    const ReportOptions &Options() const { return m_options; }
    void removeBlocks(QString &line, QLatin1StringView name);

private:
    bool Clean(QString &line) final;
    virtual void Rewrite(QString &line) = 0;

    ReportOptions m_options;
    QString m_pendingEnd; ///< the end marker of a block that an earlier line left open
    int m_linksLeft = 0; ///< the last link to a report needs no separator
};

class MenuCleaner : public BlockCleaner {
public:
    explicit MenuCleaner(const ReportOptions &options);

private:
    void Rewrite(QString &line) override;
};

class RankingReportCleaner : public BlockCleaner {
public:
    /// In a mail there is neither a menu nor a picture beside the report.
    enum class Purpose { WebSite, Mail };
    RankingReportCleaner(const ReportOptions &options, ReportKind kind, Purpose purpose);

private:
    void Rewrite(QString &line) override;
    void RemoveNonRankingKeywords(QString &line);
    void removeActualLinks(QString &line) const;

    ReportKind m_kind;
    Purpose m_purpose;
    // As they stand in a line
    QString m_errorLink;
    QString m_errorText;
    QString m_menuLink;
    QString m_errorNoteEnd;
};

/// The submitter's results page without its list of archived reports.
class SubmitterMenuCleaner : public PageCleaner {
    bool Clean(QString &line) override;

    bool m_inArchiveLinks = false;
};

/// A submission report whose links to the sites' replies are plain text.
class SubmitterResultsCleaner : public PageCleaner {
    bool Clean(QString &line) override;

    enum class Place { Outside, InTag, InLink };
    Place m_place = Place::Outside;
};
