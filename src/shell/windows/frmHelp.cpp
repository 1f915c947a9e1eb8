#include "shell/windows/frmHelp.h"

#include "core/windows/GlobalModule.h"
#include "platform/windows/CommonProcs.h"
#include "shell/windows/HelpBrowser.h"

#include <QApplication>
#include <QDialog>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

namespace {
constexpr QSize UsualSize(860, 580);

HelpBrowser *Furnish(QWidget *window)
{
    auto *browser = new HelpBrowser;
    auto *layout = new QVBoxLayout(window);
    layout->setContentsMargins({});
    layout->addWidget(browser);
    return browser;
}

HelpBrowser &ShowOver(QWidget *dialog)
{
    auto *browser = dialog->findChild<HelpBrowser *>();
    if (!browser) {
        browser = Furnish(new QDialog(dialog));
        browser->window()->resize(UsualSize);
    }
    CommonProcs::ActivateForm(browser->window());
    return *browser;
}
} // namespace

frmHelp::frmHelp()
    : ToolWindow({11400, 7500, u"HelpWidth"_s, u"HelpHeight"_s})
    , m_browser(Furnish(this))
{
    setObjectName(u"frmHelp"_s);
    InitChildForm();
}

HelpBrowser &frmHelp::Show()
{
    if (QWidget *dialog = QApplication::activeModalWidget())
        return ShowOver(dialog);
    auto *form = GlobalModule::FindLoadedForm<frmHelp>();
    if (!form)
        form = new frmHelp;
    CommonProcs::ActivateForm(form);
    return *form->m_browser;
}
