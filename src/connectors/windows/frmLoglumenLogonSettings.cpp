#include "connectors/windows/frmLoglumenLogonSettings.h"

#include "platform/ConnectHandler.h"
#include "settings/windows/ServiceTabs.h"

#include <QPushButton>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

namespace {
constexpr int HelpTopic = 511;
}

frmLoglumenLogonSettings::frmLoglumenLogonSettings(QWidget *owner)
    : ConnectorDialog(u"frmLoglumenLogonSettings"_s, u"Loglumen Logon Settings"_s, owner)
{
    auto *page = new LoglumenTab;
    page->layout()->setContentsMargins({});
    page->Tab_LoglumenLogonSettings_Load();
    m_column->addWidget(page);
    QPushButton *cmdOk = AddButtons(HelpTopic, {u"cmdOk"_s, u"&OK"_s}, {u"cmdCancel"_s, u"&Cancel"_s},
                                    {u"cmdHelp"_s, u"&Help"_s});
    ConnectHandler(cmdOk, &QPushButton::clicked, this, [this, page] {
        if (page->Tab_LoglumenLogonSettings_Save(windowTitle()))
            accept();
    });
    FitToWidth(8700);
}
