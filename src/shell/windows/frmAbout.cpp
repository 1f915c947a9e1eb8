#include "shell/windows/frmAbout.h"

#include "controls/Layouts.h"
#include "core/CCompanyInfo.h"
#include "core/GlobalModule.h"
#include "core/Switches.h"
#include "platform/AppInfo.h"
#include "platform/ConnectHandler.h"
#include "platform/windows/CommonModule.h"
#include "shell/windows/Looks.h"

#include <QCheckBox>
#include <QLabel>
#include <QPushButton>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

namespace {
QWidget *Banner()
{
    auto *banner = new QWidget;
    PutOnGround(banner);
    auto *layout = new QVBoxLayout(banner);
    layout->setContentsMargins(48, 40, 48, 28);
    const auto add = [layout](QLabel *label, int roomBelow) {
        label->setWordWrap(false);
        layout->addWidget(label, 0, Qt::AlignHCenter);
        layout->addSpacing(roomBelow);
    };
    add(PictureLabel(CommonModule::ProgramIcon(), 96), 10);
    add(Heading(AppInfo::ProductName(), 2.6), 0);
    add(new QLabel(u"Know where your pages stand in the search engines."_s), 22);
    add(Hint(u"Version %1  \u00b7  %2"_s.arg(GlobalModule::VersionText, CCompanyInfo::Company())), 0);
    return banner;
}
} // namespace

frmAbout::frmAbout(QWidget *owner, bool titleBox)
    : QDialog(owner)
{
    setWindowTitle(titleBox ? AppInfo::ProductName() : u"About "_s + AppInfo::ProductName());
    auto *cmdOK = Named(new QPushButton(u"OK"_s), u"cmdOK"_s);
    ConnectHandler(cmdOK, &QPushButton::clicked, this, &QDialog::accept);
    QHBoxLayout *row = ButtonRow({}, {cmdOK});
    row->setContentsMargins(16, 6, 16, 12);
    if (titleBox) {
        auto *chkShowAbout = Named(new QCheckBox(u"&Show Title Box on startup"_s), u"chkShowAbout"_s);
        chkShowAbout->setChecked(true);
        row->insertWidget(0, chkShowAbout);
        ConnectHandler(chkShowAbout, &QCheckBox::toggled, this,
                       [](bool show) { Switches::ShowAbout.Set(show); });
    }

    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->setSizeConstraint(QLayout::SetFixedSize);
    layout->addWidget(Banner());
    layout->addLayout(row);
    cmdOK->setDefault(true);
    cmdOK->setFocus();
}
