#pragma once

#include <QScrollArea>

/// Lets a page be smaller than its controls need. They shrink as far as they can before
/// anything scrolls.
class PageScroller : public QScrollArea {
    Q_OBJECT
public:
    /// Comes between the page and its layout. Of tabs, each page scrolls by itself.
    static void Enclose(QWidget *page);
    /// The same for the page of a built dialog, if that is too high for the screen.
    static void FitToScreen(QWidget *dialog, QWidget *page);

    QSize minimumSizeHint() const override;

protected:
    bool event(QEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;

private:
    explicit PageScroller(QWidget *page);
    QSize NeededAt(int width) const;
    void FitContent();
};
