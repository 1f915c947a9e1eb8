#pragma once

#include <QCheckBox>

/// Its text breaks where there is no room for a single line.
class CheckBox : public QCheckBox {
    Q_OBJECT
public:
    explicit CheckBox(const QString &text);

    QSize minimumSizeHint() const override;
    bool hasHeightForWidth() const override { return true; }
    int heightForWidth(int width) const override;

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    QSize TextSize(const QString &text) const;
    QString BrokenText(int width) const;
};
