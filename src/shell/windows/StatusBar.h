#pragma once

#include <QStatusBar>

class LinkLabel;
class QProgressBar;

/// What the program is doing, and how far it is.
class StatusBar : public QStatusBar {
    Q_OBJECT
public:
    StatusBar();

    QString Text() const;
    /// Shown at once, since the work that it tells of may keep the program busy.
    void SetText(const QString &text);
    /// No gauge without a maximum.
    void SetGauge(double value, double maximum);
    void Clear();

private:
    LinkLabel *m_text;
    QProgressBar *m_gauge;
};
