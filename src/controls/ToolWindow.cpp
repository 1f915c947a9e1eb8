/*
 * Takes a child window from its first sizing to its deletion. A subclass builds its controls and
 * then calls InitChildForm, which sizes the window and passes it to the main window. closeEvent
 * carries out the closing: it asks Form_QueryUnload, runs Form_Unload, stores the size and leaves
 * the deletion for later. m_unloaded marks that the closing can no longer be refused. Settings and
 * least sizes are in twips, widgets in pixels.
 */
#include "controls/ToolWindow.h"

#include "controls/PageScroller.h"
#include "controls/TabControl.h"
#include "core/windows/GlobalModule.h"
#include "core/windows/MainFormHost.h"
#include "platform/ConnectHandler.h"
#include "platform/Screen.h"
#include "platform/SettingsFile.h"
#include "platform/windows/Application.h"
#include "platform/windows/Localisation.h"

#include <QCloseEvent>
#include <QShortcut>

namespace {
int StoredLength(const QString &section, const QString &key, int least)
{
    return GlobalModule::PixelsFromTwips(SettingsFile::ReadInt(section, key, least));
}
} // namespace

ToolWindow::ToolWindow(Size size)
    : m_size(std::move(size))
{
}

ToolWindow::~ToolWindow()
{
    // Controls still report while they go, when only the QWidget of this window is left.
    for (QObject *child : findChildren<QObject *>())
        child->disconnect(this);
}

bool ToolWindow::IsShown() const
{
    return !GlobalModule::FormFrame(const_cast<ToolWindow *>(this))->isHidden();
}

bool ToolWindow::Unload()
{
    // A window that hides on close is closed directly, since closing its frame would just hide it.
    if (!m_unloaded)
        (HidesOnClose() ? this : GlobalModule::FormFrame(this))->close();
    return m_unloaded;
}

void ToolWindow::DisableAllFunctions(bool disabled)
{
    m_functionsDisabled = disabled;
    MainFormHost::Current().UpdateCommands();
}

void ToolWindow::InitChildForm(QWidget *page)
{
    // Fonts come before the sizes, because minimumSizeHint depends on them.
    Localisation::ApplyFormFonts(this);
    const QSize least(GlobalModule::PixelsFromTwips(m_size.LeastWidth),
                      GlobalModule::PixelsFromTwips(m_size.LeastHeight));
    const QSize stored(StoredLength(m_size.Section, m_size.WidthKey, m_size.LeastWidth),
                       StoredLength(m_size.Section, m_size.HeightKey, m_size.LeastHeight));
    // The larger value wins for each side: a stored 300 by 500 with a least size of 400 by 300
    // opens at 400 by 500, or more if the layout needs it.
    resize(stored.expandedTo(least).expandedTo(minimumSizeHint()));
    if (QWidget *pages = page ? page : findChild<TabControl *>(QString(), Qt::FindDirectChildrenOnly))
        PageScroller::Enclose(pages);
    // StoreSize compares with this, so a window that was never resized leaves the settings as they
    // are.
    m_openingSize = size();
    MainFormHost::Current().InitChildForm(this);
}

void ToolWindow::AddTabKeys(TabControl *tabs)
{
    // Tabs added after this call get no key, and those beyond the ninth have no digit. Whether a
    // tab is available is asked at the key press, not here.
    for (int tab = 1; tab <= qMin(tabs->TabCount(), 9); ++tab) {
        auto *key = new QShortcut(Qt::ALT | Qt::Key(Qt::Key_0 + tab), this);
        ConnectHandler(key, &QShortcut::activated, tabs, [tabs, tab] {
            if (tabs->TabAvailable(tab))
                tabs->SelectTab(tab);
        });
    }
}

void ToolWindow::closeEvent(QCloseEvent *event)
{
    // Closing the frame further down can bring a second close event; it stays accepted and nothing
    // runs twice.
    if (m_unloaded)
        return;
    // Refused until Form_QueryUnload agrees. m_unloaded is set before Form_Unload, so a close
    // requested from within that does not start over.
    event->ignore();
    Handlers::Guard([&] {
        if (!Form_QueryUnload())
            return;
        event->accept();
        m_unloaded = true;
        Form_Unload();
        // Has to come before the frame closes, as StoreSize writes nothing for a hidden window.
        StoreSize();
    });
    if (!m_unloaded)
        return;
    Handlers::Guard([this] { MainFormHost::Current().FinalizeChildForm(this); });
    QWidget *frame = GlobalModule::FormFrame(this);
    if (frame != this)
        frame->close(); // unless that is how it began
    Application::DeleteWhenIdle(frame);
}

void ToolWindow::keyPressEvent(QKeyEvent *event)
{
    // Goes through the frame, so that Esc does the same as the frame's own button.
    if (event->key() == Qt::Key_Escape)
        GlobalModule::FormFrame(this)->close();
    else
        QWidget::keyPressEvent(event);
}

void ToolWindow::StoreSize()
{
    const QWidget *frame = GlobalModule::FormFrame(this);
    if (m_size.WidthKey.isEmpty() || !IsShown() || frame->isMinimized() || frame->isMaximized()
        || size() == m_openingSize)
        return;
    // If a pixel is 15 twips, a width of 300 pixels counts as 4500 and is not stored against a
    // least width of 5000.
    if (width() * Screen::TwipsPerPixelX < m_size.LeastWidth
        || height() * Screen::TwipsPerPixelY < m_size.LeastHeight)
        return; // squeezed by tiling, or by a small screen
    SettingsFile::Write(m_size.Section, m_size.WidthKey, QString::number(width() * Screen::TwipsPerPixelX));
    SettingsFile::Write(m_size.Section, m_size.HeightKey, QString::number(height() * Screen::TwipsPerPixelY));
}
