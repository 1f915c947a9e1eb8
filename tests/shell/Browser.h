#pragma once

#include <QDesktopServices>
#include <QObject>
#include <QUrl>

/// In place of the system's browser.
class Browser : public QObject {
    Q_OBJECT
public:
    Browser()
    {
        for (const QString &scheme : {QStringLiteral("file"), QStringLiteral("http")})
            QDesktopServices::setUrlHandler(scheme, this, "Show");
    }
    ~Browser() override
    {
        for (const QString &scheme : {QStringLiteral("file"), QStringLiteral("http")})
            QDesktopServices::unsetUrlHandler(scheme);
    }
    Q_INVOKABLE void Show(const QUrl &page) { Pages.append(page); }

    QList<QUrl> Pages;
};
