#include "core/windows/GlobalModule.h"

#include "core/GlobalModule.h"
#include "core/windows/modRankora.h"
#include "platform/Questions.h"

#include <QAction>
#include <QApplication>
#include <QComboBox>
#include <QEvent>
#include <QListWidget>
#include <QMdiSubWindow>
#include <QMenu>
#include <QScrollBar>

using namespace Qt::StringLiterals;

namespace {
/// Keeps a window open as long as it lives. Qt cannot grey a close box, so a click is told why.
class CloseGuard : public QObject {
public:
    using QObject::QObject;

    bool eventFilter(QObject *window, QEvent *event) override
    {
        if (event->type() != QEvent::Close)
            return false;
        event->ignore();
        if (!GlobalModule::UnattendedRun)
            Questions::Tell(u"This window can be closed when its work has ended or has been stopped."_s,
                            static_cast<QWidget *>(window)->windowTitle());
        return true;
    }
};

QMdiSubWindow *FrameOf(const QWidget *window)
{
    return qobject_cast<QMdiSubWindow *>(window->parentWidget());
}

void EnableCloseItem(const QMdiSubWindow *frame, bool enable)
{
    const auto items = frame->systemMenu() ? frame->systemMenu()->actions() : QList<QAction *>();
    for (QAction *item : items)
        if (item->shortcuts().contains(QKeySequence(QKeySequence::Close)))
            item->setEnabled(enable);
}

QSize LeastSize(const QMdiSubWindow *frame)
{
    return frame->minimumSizeHint().expandedTo(frame->minimumSize());
}

/// Puts the windows one after another from the area's one end to the other; where the
/// least sizes do not fit, they overlap evenly.
void Tile(const QMdiArea *area, const QList<QMdiSubWindow *> &frames, Qt::Orientation along)
{
    const QSize room = area->maximumViewportSize(); // the scroll bars will go
    const bool across = along == Qt::Horizontal;
    const int length = across ? room.width() : room.height();
    for (int i = 0; i < frames.size(); ++i) {
        const int begin = int(length * i / frames.size());
        const int end = int(length * (i + 1) / frames.size());
        const QSize share = across ? QSize(end - begin, room.height()) : QSize(room.width(), end - begin);
        const QSize size = share.expandedTo(LeastSize(frames.at(i)));
        const int last = qMax(0, length - (across ? size.width() : size.height()));
        const int place = frames.size() > 1 ? qMin(begin, int(last * i / (frames.size() - 1))) : 0;
        frames.at(i)->showNormal();
        frames.at(i)->setGeometry(QRect(across ? QPoint(place, 0) : QPoint(0, place), size));
    }
}

void ArrangeIcons(const QMdiArea *area, const QList<QMdiSubWindow *> &icons)
{
    QPoint corner(0, area->viewport()->height());
    for (QMdiSubWindow *icon : icons) {
        if (corner.x() > 0 && corner.x() + icon->width() > area->viewport()->width())
            corner = {0, corner.y() - icon->height()};
        icon->move(corner.x(), corner.y() - icon->height());
        corner.rx() += icon->width();
    }
}
} // namespace

namespace GlobalModule {

QWidget *MainWindow()
{
    const auto windows = QApplication::topLevelWidgets();
    for (QWidget *window : windows)
        if (window->findChild<QMdiArea *>())
            return window;
    return nullptr;
}

QList<QWidget *> LoadedForms()
{
    QWidget *main = MainWindow();
    QList<QWidget *> forms;
    const auto windows = QApplication::topLevelWidgets();
    for (QWidget *window : windows)
        if (window != main && (window->windowType() == Qt::Window || window->windowType() == Qt::Dialog))
            forms.append(window);
    if (!main)
        return forms;
    const auto frames = main->findChild<QMdiArea *>()->subWindowList(QMdiArea::CreationOrder);
    for (auto frame = frames.rbegin(); frame != frames.rend(); ++frame)
        if ((*frame)->widget())
            forms.append((*frame)->widget());
    forms.append(main);
    return forms;
}

QWidget *FormFrame(QWidget *form)
{
    QMdiSubWindow *frame = FrameOf(form);
    return frame ? frame : form;
}

void ArrangeMDI(QMdiArea *area, Arrangement arrangement)
{
    QList<QMdiSubWindow *> open;
    QList<QMdiSubWindow *> icons;
    const auto frames = area->subWindowList();
    for (QMdiSubWindow *frame : frames)
        if (frame->isVisible())
            (frame->isMinimized() ? icons : open).append(frame);

    switch (arrangement) {
    case Arrangement::Cascade:
        area->cascadeSubWindows();
        for (QMdiSubWindow *frame : std::as_const(open))
            frame->resize((frame->geometry() & area->contentsRect()).size().expandedTo(LeastSize(frame)));
        break;
    case Arrangement::TileHorizontally:
        Tile(area, open, Qt::Vertical);
        break;
    case Arrangement::TileVertically:
        Tile(area, open, Qt::Horizontal);
        break;
    case Arrangement::ArrangeIcons:
        ArrangeIcons(area, icons);
        break;
    }
}

void EnableCloseButton(QWidget *window, bool enable)
{
    QMdiSubWindow *frame = FrameOf(window);
    QWidget *closing = frame ? frame : window;
    const QString name = u"CloseGuard"_s;
    delete closing->findChild<QObject *>(name, Qt::FindDirectChildrenOnly);
    if (!enable) {
        auto *guard = new CloseGuard(closing);
        guard->setObjectName(name);
        closing->installEventFilter(guard);
    }
    if (frame)
        EnableCloseItem(frame, enable);
}

void FitComboDropDownWidth(QComboBox *box)
{
    int widest = 0;
    for (int i = 0; i < box->count(); ++i)
        widest = qMax(widest, box->fontMetrics().horizontalAdvance(u' ' + box->itemText(i)));
    if (widest > 0)
        box->view()->setMinimumWidth(widest + box->view()->verticalScrollBar()->sizeHint().width()
                                     + 2 * box->view()->frameWidth());
}

void SelectComboItem(QComboBox *box, const QString &text)
{
    modRankora::SetListIndexByName(box, text);
}

void MAKEINDEXVISIBLE(QListWidget *list, int index)
{
    if (const QListWidgetItem *item = list->item(index))
        list->scrollToItem(item, QAbstractItemView::PositionAtTop);
}

QColor ResolveColor(quint32 color, const QPalette &palette)
{
    if ((color & 0x80000000u) == 0)
        return QColor(int(color & 0xff), int((color >> 8) & 0xff), int((color >> 16) & 0xff));
    switch (color & 0xff) {
    case 2: // caption of the active window
        return palette.color(QPalette::Link);
    case 5: // window
        return palette.color(QPalette::Base);
    case 8: // window text
        return palette.color(QPalette::Text);
    case 13: // highlight
        return palette.color(QPalette::Highlight);
    case 14: // highlighted text
        return palette.color(QPalette::HighlightedText);
    case 16: // shadow of a button
        return palette.color(QPalette::Dark);
    case 18: // text of a button
        return palette.color(QPalette::ButtonText);
    case 20: // light edge of a button
        return palette.color(QPalette::Light);
    case 22: // between light edge and face
        return palette.color(QPalette::AlternateBase);
    default: // face of a button
        return palette.color(QPalette::Button);
    }
}
} // namespace GlobalModule
