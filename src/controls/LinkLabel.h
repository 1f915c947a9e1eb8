#pragma once

#include <QLabel>

/// One line of text, shortened to the room that it has; its tool tip is the whole text.
/// As a link it is clicked, or reached by Tab and followed by Enter or Space.
class LinkLabel : public QLabel {
    Q_OBJECT
public:
    explicit LinkLabel(QWidget *parent = nullptr);

    QString Text() const { return m_text; }
    void SetText(const QString &text, bool isLink = false);

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;

signals:
    void Click();

protected:
    void changeEvent(QEvent *event) override;
    bool focusNextPrevChild(bool next) override;
    void keyPressEvent(QKeyEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void showEvent(QShowEvent *event) override;

private:
    void Fit();

    QString m_text;
    bool m_isLink = false;
};
