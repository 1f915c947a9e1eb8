#include "shell/windows/ClipboardCommands.h"

#include "platform/windows/Localisation.h"

#include <QClipboard>
#include <QComboBox>
#include <QGuiApplication>
#include <QLineEdit>
#include <QMenu>
#include <QPlainTextEdit>
#include <QTextEdit>

using namespace Qt::StringLiterals;

namespace {
/// Qt's text boxes share no base class, only the names of their slots.
struct Editor {
    QWidget *Box = nullptr;
    bool HasSelection = false;
    bool IsWritable = false;
};

Editor FocusedEditor(const QWidget *window)
{
    QWidget *focus = window->focusWidget();
    if (const auto *combo = qobject_cast<QComboBox *>(focus))
        focus = combo->lineEdit();
    if (auto *line = qobject_cast<QLineEdit *>(focus))
        return {line, line->hasSelectedText() && line->echoMode() == QLineEdit::Normal, !line->isReadOnly()};
    if (auto *lines = qobject_cast<QPlainTextEdit *>(focus))
        return {lines, lines->textCursor().hasSelection(), !lines->isReadOnly()};
    if (auto *page = qobject_cast<QTextEdit *>(focus))
        return {page, page->textCursor().hasSelection(), !page->isReadOnly()};
    return {};
}
} // namespace

void AddClipboardCommands(QMenu *menu, QWidget *window)
{
    // The boxes and lists answer the keys themselves: the captions only name them.
    const auto add = [&](int index, const QString &caption, int textNumber, QKeySequence::StandardKey key,
                         const char *slot) {
        QAction *item = Named(menu->addAction(caption), u"mnuEditClipboard(%1)"_s.arg(index), textNumber);
        item->setShortcut(key);
        item->setShortcutContext(Qt::WidgetShortcut);
        QObject::connect(item, &QAction::triggered, window, [window, slot] {
            if (QWidget *box = FocusedEditor(window).Box)
                QMetaObject::invokeMethod(box, slot);
        });
        return item;
    };
    QAction *cut = add(1, u"Cu&t"_s, 32614, QKeySequence::Cut, "cut");
    QAction *copy = add(2, u"&Copy"_s, 32615, QKeySequence::Copy, "copy");
    QAction *paste = add(3, u"&Paste"_s, 32616, QKeySequence::Paste, "paste");
    QObject::connect(menu, &QMenu::aboutToShow, window, [=] {
        const Editor editor = FocusedEditor(window);
        cut->setEnabled(editor.HasSelection && editor.IsWritable);
        copy->setEnabled(editor.HasSelection);
        paste->setEnabled(editor.IsWritable && !QGuiApplication::clipboard()->text().isEmpty());
    });
}
