#pragma once

#include "shell/HelpBook.h"

#include <QWidget>

class QLineEdit;
class QListWidget;
class QTextBrowser;

/// A page to read, with the searchable list of all help topics beside it. It fills a window
/// and gives it its title.
class HelpBrowser : public QWidget {
    Q_OBJECT
public:
    HelpBrowser();

    void ShowTopic(int topic);
    /// Any simple HTML file, without the list until the user follows a link into the help.
    void ShowStartPage(const QString &path);
    /// Ready for a word to look up.
    void ShowIndex();

private:
    QWidget *BuildIndex();
    void ShowPage(const QUrl &page, bool withIndex);
    void Follow(const QUrl &link);
    void PageChanged(const QUrl &source);
    void Search(const QString &words);

    QList<HelpBook::Page> m_pages;
    QLineEdit *txtSearch;
    QListWidget *lstTopics;
    QTextBrowser *m_page;
    QWidget *m_index;
};
