#include "connectors/windows/frmWordTrackerSettings.h"

#include "controls/Layouts.h"
#include "platform/windows/CommonProcs.h"
#include "settings/windows/ServiceTabs.h"

#include <QComboBox>
#include <QFormLayout>
#include <QPushButton>
#include <QRadioButton>

using namespace Qt::StringLiterals;

namespace {
constexpr int HelpTopic = 411;
}

frmWordTrackerSettings::frmWordTrackerSettings(QWidget *owner)
    : ConnectorDialog(u"frmWordTrackerSettings"_s, u"Wordtracker Settings"_s, owner)
{
}

bool frmWordTrackerSettings::ShowCredentialSettings(QWidget *owner, WordTrackerAccount &account)
{
    auto *dialog = new frmWordTrackerSettings(owner);
    auto *fraCredentials = new WordTrackerCredentials;
    fraCredentials->Show(account);
    dialog->m_column->addWidget(fraCredentials);
    return dialog->Ask(account, [&] { fraCredentials->ReadInto(account); });
}

bool frmWordTrackerSettings::ShowProjectSelection(QWidget *owner, WordTrackerAccount &account,
                                                  const QStringList &projects)
{
    auto *optWordTrackerDatabase =
        Named(new QRadioButton(u"Wordtracker database"_s), u"optWordTrackerDatabase"_s);
    auto *optOvertureDatabase = Named(new QRadioButton(u"Overture database"_s), u"optOvertureDatabase"_s);
    auto *cboProject = Named(new QComboBox, u"cboProject"_s);
    cboProject->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    cboProject->addItems(projects);
    cboProject->setCurrentIndex(int(qMax(0, projects.indexOf(account.Project))));

    auto *dialog = new frmWordTrackerSettings(owner);
    auto *form = new QFormLayout;
    AddGroup(dialog->m_column, u"fraProjectInfo"_s)->addLayout(form);
    form->addRow(u"Type:"_s, SentenceRow({optWordTrackerDatabase, optOvertureDatabase}));
    form->addRow(u"Project &name:"_s, cboProject);
    (account.DatabaseFormat == WordTrackerAccount::Wordtracker ? optWordTrackerDatabase : optOvertureDatabase)
        ->setChecked(true);
    return dialog->Ask(account, [&] {
        account.DatabaseFormat =
            optOvertureDatabase->isChecked() ? WordTrackerAccount::Overture : WordTrackerAccount::Wordtracker;
        account.Project = cboProject->currentText();
    });
}

bool frmWordTrackerSettings::Ask(WordTrackerAccount &account, const std::function<void()> &readControls)
{
    connect(AddButtons(HelpTopic), &QPushButton::clicked, this, &QDialog::accept);
    FitToWidth(7725);
    const auto dialog = CommonProcs::ShowModal(this);
    if (!dialog || result() != Accepted)
        return false;
    readControls();
    account.Store();
    return true;
}
