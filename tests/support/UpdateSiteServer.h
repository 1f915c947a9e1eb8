#pragma once

#include "support/WebServer.h"

#include <QMap>

/// An update site. While it lives it is the distributor's, for this program and those it starts,
/// and programs signed by Signed are trusted.
class UpdateSiteServer : public WebServer {
public:
    UpdateSiteServer();
    ~UpdateSiteServer();

    /// Makes it the version file.
    void List(const QByteArray &entries);
    void Offer(const QString &name, const WebAnswer &file);
    /// The names of the files that were asked for since the last call, parted by blanks.
    QString TakeFetched();

    static QByteArray Signed(const QByteArray &program);
    /// A keyed data file.
    static QByteArray Store(const QMap<QString, QString> &values);
    static QByteArray Compressed(const QByteArray &file);
};
