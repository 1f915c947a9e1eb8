#pragma once

#include <QString>

class QHBoxLayout;
class QLabel;
class QPushButton;
class QVBoxLayout;
class QWidget;

/// What the windows of this room look alike in.

/// The buttons below a window: Help on the left, OK (the default) and Cancel on the right.
struct ButtonRow {
    struct TextNumbers {
        int OK;
        int Cancel;
        int Help;
    };
    explicit ButtonRow(const TextNumbers &texts);

    QHBoxLayout *Layout;
    QPushButton *OK;
    QPushButton *Cancel;
    QPushButton *Help;
};

/// The layout of a tab's page, with room around its groups.
QVBoxLayout *PageLayout(QWidget *page);
/// A group below the others; without a caption only its frame.
QVBoxLayout *AddGroup(QVBoxLayout *layout, const QString &name, const QString &caption = {});

/// The caption of a control; its shortcut leads there.
QLabel *LabelFor(QWidget *control, const QString &text);
/// One that stands above its control, nearer to it than to what comes before.
QLabel *LabelAbove(QWidget *control, const QString &text);
QLabel *Paragraph(const QString &text);
/// A remark, quieter than the captions.
QLabel *Hint(const QString &text);
/// Where the text of a check box begins: what depends on the box stands below it.
int TextIndent();
