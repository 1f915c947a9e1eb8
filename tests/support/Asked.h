#pragma once

#include "platform/Questions.h"

/// The buttons of a question, for Questions::AnswerBeforehand.
constexpr int Yes = 1;
constexpr int No = 2;

/// The texts, or another part, of the boxes since the last look.
inline QStringList Told(QString Questions::Box::*part = &Questions::Box::Text)
{
    QStringList texts;
    for (const Questions::Box &box : Questions::TakeAsked())
        texts.append(box.*part);
    return texts;
}

inline QStringList AskedTitles()
{
    return Told(&Questions::Box::Title);
}
