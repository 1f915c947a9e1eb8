#pragma once

#include <QList>
#include <QString>

/// The help pages that ship: one file for each topic number, headed by its title.
namespace HelpBook {
inline constexpr int Overview = 1;

struct Page {
    QString Path;
    QString Title;
    QString Words; ///< its text without the markup
};
/// In the order of their titles.
QList<Page> Pages();

/// That of the overview for a topic without a page.
QString TopicPath(int topic);
QString QuickStartPath();
QString QuestionsPath();
} // namespace HelpBook
