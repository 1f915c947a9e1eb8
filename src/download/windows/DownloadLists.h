#pragma once

#include <QWidget>

class Download;
class QLabel;

/// Shows how the searches or submissions of a Download stand, and below them the failed ones.
/// While a run is under way and the lists are seen, Esc skips the engine that it waits for.
class DownloadLists : public QWidget {
    Q_OBJECT
public:
    explicit DownloadLists(Download &download, QWidget *parent = nullptr);

    void SetProgressCaption(const QString &caption);
    void SetFailedCaption(const QString &caption);

private:
    QLabel *lblProgress;
    QLabel *lblFailed;
};
