#pragma once

#include <QWidget>

/// Rows of large pictures with captions, to pick one. A narrow view has fewer in a row.
class IconView : public QWidget {
    Q_OBJECT
public:
    IconView();

    QSize minimumSizeHint() const override;
    QSize sizeHint() const override;
    int heightForWidth(int width) const override;

    void AddIcon(const QIcon &picture, const QString &caption, const QString &purpose, int item);

signals:
    /// The mouse or the focus has come to it.
    void ButtonHover(int item);
    void ButtonClick(int item);

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    class Card;
    QSize LeastCard() const;
    int InARow(int width) const;

    QList<Card *> m_cards;
};
