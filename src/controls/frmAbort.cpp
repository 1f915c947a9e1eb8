/*
 * Keeps a modal dialog with a busy bar on screen while RunForm calls the given work on the same
 * thread. Cancel sets the flag, changes the text and emits CancelRequested; the flag outlives the
 * hiding of the dialog and is reset when RunForm starts again. Clicks arrive only while the work
 * lets events run.
 */
#include "controls/frmAbort.h"

#include "controls/Layouts.h"
#include "platform/CommonModule.h"
#include "platform/ConnectHandler.h"
#include "platform/windows/CommonProcs.h"

#include <QApplication>
#include <QLabel>
#include <QProgressBar>
#include <QPushButton>
#include <QScopeGuard>
#include <QVBoxLayout>
#include <QWindow>

using namespace Qt::StringLiterals;

frmAbort::frmAbort()
    : QDialog(nullptr, Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint)
    , lblText(Named(Paragraph({}), u"lblText"_s))
    , cmdCancel(Named(new QPushButton(u"Cancel"_s), u"cmdCancel"_s, 23201))
{
    Named(this, u"frmAbort"_s);
    setModal(true);
    lblText->setTextFormat(Qt::PlainText);
    lblText->setAlignment(Qt::AlignCenter);
    lblText->setMinimumWidth(340);
    auto *activity = new QProgressBar;
    // A range of 0 to 0 makes Qt show a busy bar without a percentage.
    activity->setRange(0, 0);
    activity->setTextVisible(false);

    QVBoxLayout *layout = PageLayout(this);
    // The dialog follows its size hint, so a longer text resizes it.
    layout->setSizeConstraint(QLayout::SetFixedSize);
    layout->addWidget(lblText);
    layout->addWidget(activity);
    layout->addWidget(cmdCancel, 0, Qt::AlignHCenter);
    Localisation::ApplyFormFonts(this);

    ConnectHandler(cmdCancel, &QPushButton::clicked, this, &frmAbort::cmdCancel_Click);
}

bool frmAbort::RunForm(const QString &sText, const QString &sTitle, const std::function<bool()> &work)
{
    // Set first, because SetCancelled(false) puts it on the label.
    m_text = sText;
    setWindowTitle(sTitle);
    SetCancelled(false);

    // The window below is not made the parent: it may go while events run, this dialog may not.
    if (const QWidget *below = QApplication::activeWindow()) {
        adjustSize();
        CommonProcs::PositionForm(this, below);
        // Creates the native window early, since windowHandle() can be null until then.
        create();
        windowHandle()->setTransientParent(below->windowHandle());
    }
    show();
    const auto hidden = qScopeGuard([this] { hide(); });
    return work();
}

void frmAbort::SetCancelled(bool cancelled)
{
    m_cancelled = cancelled;
    cmdCancel->setEnabled(!cancelled);
    lblText->setText(cancelled ? CommonModule::GetLocalizedText(6600, u"Cancelling ... Please wait."_s)
                               : m_text);
    setCursor(cancelled ? Qt::WaitCursor : Qt::ArrowCursor);
}

void frmAbort::cmdCancel_Click()
{
    // Before the signal, so that its receivers already find Cancelled() true.
    SetCancelled(true);
    emit CancelRequested();
}
