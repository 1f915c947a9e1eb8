#include "controls/PageScroller.h"

#include <QEvent>
#include <QScreen>
#include <QScrollBar>
#include <QStackedWidget>
#include <QStyle>
#include <QTabWidget>
#include <QVBoxLayout>

void PageScroller::Enclose(QWidget *page)
{
    if (auto *tabs = qobject_cast<QTabWidget *>(page)) {
        tabs->setUsesScrollButtons(true);
        for (int index = 0; index < tabs->count(); ++index)
            Enclose(tabs->widget(index));
    } else if (auto *stack = qobject_cast<QStackedWidget *>(page)) {
        for (int index = 0; index < stack->count(); ++index)
            Enclose(stack->widget(index));
    } else {
        auto *scroller = new PageScroller(page);
        auto *layout = new QVBoxLayout(page);
        layout->setContentsMargins({});
        layout->addWidget(scroller);
    }
    page->updateGeometry();
}

void PageScroller::FitToScreen(QWidget *dialog, QWidget *page)
{
    constexpr int FrameHeight = 40;
    const QSize room = dialog->screen()->availableSize() - QSize(0, FrameHeight);
    if (dialog->minimumSizeHint().height() <= room.height())
        return;
    const QSize wanted =
        dialog->sizeHint() + QSize(dialog->style()->pixelMetric(QStyle::PM_ScrollBarExtent), 0);
    Enclose(page);
    dialog->layout()->invalidate();
    dialog->layout()->activate(); // or the old least size would hold
    dialog->resize(wanted.boundedTo(room));
}

PageScroller::PageScroller(QWidget *page)
    : QScrollArea(page)
{
    setFrameShape(NoFrame);
    setFocusPolicy(Qt::NoFocus);
    auto *content = new QWidget(viewport()); // the controls never leave their window: the tab order stays
    content->setLayout(page->layout());
    setWidget(content);
    content->setAutoFillBackground(false);
    viewport()->setAutoFillBackground(false);
}

QSize PageScroller::minimumSizeHint() const
{
    return QSize(12, 3) * fontMetrics().lineSpacing();
}

bool PageScroller::event(QEvent *event)
{
    if (event->type() == QEvent::LayoutRequest)
        FitContent();
    return QScrollArea::event(event);
}

void PageScroller::resizeEvent(QResizeEvent *event)
{
    FitContent();
    QScrollArea::resizeEvent(event);
}

QSize PageScroller::NeededAt(int width) const
{
    const QLayout *layout = widget()->layout();
    const QSize least = layout->totalMinimumSize();
    return least.expandedTo({0, layout->totalMinimumHeightForWidth(qMax(width, least.width()))});
}

// Qt's own resizing would give a page with a wrapped text its preferred height, not its least.
void PageScroller::FitContent()
{
    QSize room = size();
    const int bar = verticalScrollBar()->sizeHint().width();
    // Either bar may make the other necessary.
    for (int pass = 0; pass < 2; ++pass) {
        const QSize needed = NeededAt(room.width());
        room = size()
            - QSize(needed.height() > room.height() ? bar : 0, needed.width() > room.width() ? bar : 0);
    }
    widget()->resize(NeededAt(room.width()).expandedTo(room));
}
