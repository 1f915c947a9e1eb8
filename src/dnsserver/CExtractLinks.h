#pragma once

#include <QList>
#include <QObject>
#include <QString>

/// One kind of link to extract, such as A and HREF; letter case doesn't count.
struct LinkTypes {
    QString sTag;
    QString sAttribute;
};

/// Finds the links of a stored page for a spider and says how deep to follow each.
class CExtractLinks : public QObject {
    Q_OBJECT
public:
    struct Page {
        QString sFileName;
        QString sURL;
        QList<LinkTypes> LinkTypesIn;
        bool bStripBookmarks = false;
        bool bStripArgs = false;
        bool bIncludeFtp = false;
        int nCurrentDepth = 0;
        int nExtDomainDepth = 0;
        QString sCurrentDomain;
        QString sInitialDomain;
        bool bIgnoreDomainPrefix = false;
        bool bSpiderExtDomains = false;
        bool bLimitDepth = false;
    };

    /// Reports each link at once and ends with Done or Error.
    void Extract(const Page &page);

signals:
    void Done(bool IsUnix);
    void Error(int ErrorNumber, int ErrorLine);
    /// Positions count from 1 and are those of the value in the stored page.
    void AddLinkToQueue(const QString &sURL, int nDepth, const QString &sParentURL, int nLinkLine,
                        int nStartPos, int nEndPos, const QString &sOrigValue);
};
