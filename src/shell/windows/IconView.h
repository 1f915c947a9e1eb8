#pragma once

#include <QWidget>

class QGridLayout;

/// Rows of large pictures with captions, to pick one.
class IconView : public QWidget {
    Q_OBJECT
public:
    IconView();

    void AddIcon(const QIcon &picture, const QString &caption, const QString &purpose, int item);

signals:
    /// The mouse or the focus has come to it.
    void ButtonHover(int item);
    void ButtonClick(int item);

private:
    class Card;
    QGridLayout *m_grid;
};
