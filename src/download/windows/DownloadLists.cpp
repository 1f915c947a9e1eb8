#include "download/windows/DownloadLists.h"

#include "controls/Layouts.h"
#include "download/Download.h"
#include "platform/CommonModule.h"
#include "platform/ConnectHandler.h"

#include <QLabel>
#include <QListView>
#include <QShortcut>
#include <QTimer>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {

/// Follows the line that was written last. Long lines end in "..." in their middle, so that
/// both the search and its state are seen.
class LinesView : public QListView {
public:
    explicit LinesView(SearchLines &lines)
    {
        setModel(&lines);
        setEditTriggers(NoEditTriggers);
        setUniformItemSizes(true);
        setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
        setTextElideMode(Qt::ElideMiddle);

        // Scrolling lays out every row: not once for each of a thousand skipped searches.
        m_scroll.setSingleShot(true);
        m_scroll.setInterval(100);
        connect(&m_scroll, &QTimer::timeout, this, [this] { scrollTo(model()->index(m_lastRow, 0)); });
        connect(&lines, &SearchLines::Changed, this, [this](int row) {
            m_lastRow = row;
            if (!m_scroll.isActive())
                m_scroll.start();
        });
    }

    QSize minimumSizeHint() const override { return {0, 3 * fontMetrics().height()}; }
    QSize sizeHint() const override { return minimumSizeHint(); }

private:
    QTimer m_scroll;
    int m_lastRow = 0;
};
} // namespace

DownloadLists::DownloadLists(Download &download, QWidget *parent)
    : QWidget(parent)
{
    auto *lstProgress = Named(new LinesView(download.ProgressList()), u"lstProgress"_s);
    auto *lstFailed = Named(new LinesView(download.FailedList()), u"lstFailed"_s);
    lblProgress =
        Named(LabelFor(lstProgress, GetLocalizedText(3701, u"Last Search Status:"_s)), u"lblProgress"_s);
    lblFailed =
        Named(LabelAbove(lstFailed, GetLocalizedText(3700, u"Last Failed Searches:"_s)), u"lblFailed"_s);
    setFocusProxy(lstProgress);

    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->setSpacing(4);
    layout->addWidget(lblProgress);
    layout->addWidget(lstProgress, 2);
    layout->addWidget(lblFailed);
    layout->addWidget(lstFailed, 1);

    auto *skip = new QShortcut(Qt::Key_Escape, this);
    skip->setEnabled(false);
    ConnectHandler(skip, &QShortcut::activated, &download, &Download::EscapeKeyPressed);
    connect(&download, &Download::BeginRun, skip, [skip] { skip->setEnabled(true); });
    connect(&download, &Download::EndRun, skip, [skip] { skip->setEnabled(false); });
}

void DownloadLists::SetProgressCaption(const QString &caption)
{
    lblProgress->setText(caption);
    NameFor(lblProgress->buddy(), caption);
}

void DownloadLists::SetFailedCaption(const QString &caption)
{
    lblFailed->setText(caption);
    NameFor(lblFailed->buddy(), caption);
}
