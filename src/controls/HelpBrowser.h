#pragma once

#include "core/HelpBook.h"

#include <QWidget>

#include <functional>

class QLineEdit;
class QLabel;
class QListWidget;
class QTextBrowser;

/// A page to read, with the searchable list of all help topics beside it. It fills a window
/// and gives it its title.
class HelpBrowser : public QWidget {
    Q_OBJECT
public:
    /// What the pages need of the program that shows them.
    struct Host {
        std::function<QIcon(const QString &key)> Picture; ///< for "picture:Key"
        std::function<void(const QUrl &link)> Open; ///< what is not help
    };
    static HelpBrowser *Furnish(QWidget *window, const Host &host);
    /// Brings to the front a window of its own, which goes with the owner.
    static HelpBrowser &ShowOver(QWidget *owner, const Host &host);

    void ShowTopic(int topic);
    /// Any simple HTML file, without the list until the user follows a link into the help.
    void ShowStartPage(const QString &path);
    /// Of a hosted tool's help.
    void ShowOutsidePage(const QString &path);
    /// Ready for a word to look up.
    void ShowIndex();

private:
    explicit HelpBrowser(const Host &host);
    QWidget *BuildIndex();
    void ShowPage(const QUrl &page, bool withIndex);
    void Follow(const QUrl &link);
    void PageChanged(const QUrl &source);
    void Search(const QString &words);

    Host m_host;
    QList<HelpBook::Page> m_pages;
    QLineEdit *txtSearch;
    QListWidget *lstTopics;
    QLabel *m_nothingFound;
    QTextBrowser *m_page;
    QWidget *m_index;
};
