#pragma once

#include <QStringList>

#include <deque>

enum RecommendationsEnum { IncludeURL = 0, IgnoreURL = 1 };

/// What speaks against a page.
enum ReasonsEnum {
    NoChangeDetected = 0,
    TitleChanged = 1,
    CacheStale = 2,
    KeywordMissing = 3,
    ExceededDownloadSizeTruncated = 4,
    ModifiedSinceIndexed = 5,
    // From here on there is nothing to measure.
    InvalidDownload = 6,
    NoURLFromReporter = 7,
    PageNotFound = 8,
    NoServerResponse = 9,
    ErrorReadingFile = 10,
    ExceededDownloadSize = 11,
    TooManyRedirects = 20,
    RefusedByServer = 21,
    NotAWebPage = 22,
    WrongCharacterSet = 23,
    MadeByScripts = 25,
};

/// A page that the analysed one is compared with: the user's choice, or one of an engine's top pages.
class CCriticComparisonPage {
public:
    QString Url; ///< empty for a local file
    QString FilePath; ///< empty until it is downloaded
    QString CachedURL; ///< the engine's own copy
    int Rank = 0;
    QString HashMD5;
    QString SEHashMD5;
    QString Title;
    QString SETitle; ///< as the engine shows it
    double IndexDate = 0;
    double ModifiedDate = 0;
    QString EngineName;
    bool Analyze = true; ///< after a run: whether the page counts

    ReasonsEnum Reason() const { return m_reason; }
    /// Any reason but NoChangeDetected leaves the page out, whatever was chosen before.
    void SetReason(ReasonsEnum reason);
    QString ReasonText() const { return TextOf(m_reason, EngineName); }
    static QString TextOf(ReasonsEnum reason, const QString &engineName = {});
    bool ReasonIsUnrecoverable() const { return m_reason >= InvalidDownload; }
    RecommendationsEnum Recommendation() const;
    QString RecommendationText() const;

private:
    ReasonsEnum m_reason = NoChangeDetected;
};

class CCriticComparisonPages {
public:
    int RecordsSkipped = 0; ///< the engine's results that are no top pages, such as advertisements

    CCriticComparisonPage &Add(const QString &filePath = {}, const QString &url = {});
    /// Replaces the pages by these web addresses and files.
    void AddFromListbox(const QStringList &entries);
    void Clear() { m_pages.clear(); }

    int Count() const { return int(m_pages.size()); }
    /// From 0. Throws RunTimeError for a page that is not there.
    CCriticComparisonPage &Item(int index);
    const CCriticComparisonPage &Item(int index) const;
    auto begin() { return m_pages.begin(); }
    auto end() { return m_pages.end(); }
    auto begin() const { return m_pages.begin(); }
    auto end() const { return m_pages.end(); }

private:
    std::deque<CCriticComparisonPage> m_pages;
};
