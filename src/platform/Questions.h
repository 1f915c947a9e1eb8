#pragma once

#include <QString>
#include <QStringList>

#include <functional>

namespace GlobalModule {
/// The program works through a list of missions without a user.
inline bool UnattendedRun = false;
} // namespace GlobalModule

/// The one way to tell or ask the user something. In an unattended run, and in a
/// program without windows, nothing waits: the text goes to the error log.
namespace Questions {
enum class Icon { None, Information, Question, Warning, Error };

struct Box {
    QString Text{};
    QString Title{};
    Icon Picture = Icon::None;
    QStringList Buttons{QStringLiteral("OK")};
    int DefaultButton = 1;
    QString CheckBoxText{}; ///< empty: no check box
    bool CheckBoxValue = false;
    int HelpTopic = 0; ///< 0: no Help button
    bool HideText = false; ///< the text is not for the log
    /// Names that come from elsewhere, or are many. They scroll in a frame of their own, where they can
    /// neither pass for the program's words nor push the buttons off the screen.
    QStringList List{};
};

/// The number of the chosen button from 1; 0 when the box was closed otherwise or
/// nobody was there to answer.
int Ask(Box &box);
int Ask(Box &&box);

/// A message with "OK".
void Tell(const QString &text, const QString &title, Icon picture = Icon::Information);
/// The same with texts of the current language.
void Tell(int textNumber, const QString &text, int titleNumber, const QString &title,
          Icon picture = Icon::Information);
/// "Yes" or "No"; without a user False.
bool Confirm(const QString &text, const QString &title, Icon picture = Icon::Question, bool defaultYes = true,
             const QStringList &list = {});

/// Shows boxes; set by the programs that have windows.
using Presenter = std::function<int(Box &)>;
void SetPresenter(const Presenter &presenter);

/// For tests: answers the next boxes, first in first out; what was asked is kept.
void AnswerBeforehand(const QList<int> &buttons);
QList<Box> TakeAsked();
} // namespace Questions
