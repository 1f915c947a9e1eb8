#include "submitter/windows/frmSubmissionAssistant.h"

#include "controls/Boxes.h"
#include "controls/Layouts.h"
#include "core/GlobalModule.h"
#include "platform/ConnectHandler.h"
#include "platform/windows/CommonProcs.h"

#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

namespace {
QVBoxLayout *AddNumberedGroup(QVBoxLayout *layout, const QString &name, const QString &caption,
                              int textNumber)
{
    QVBoxLayout *group = AddGroup(layout, name, caption);
    Named(group->parentWidget(), name, textNumber);
    return group;
}

void AddField(QVBoxLayout *group, QLineEdit *box, const QString &caption, int textNumber)
{
    group->addWidget(Named(LabelAbove(box, caption), box->objectName().replace(0, 3, u"lbl"_s), textNumber));
    group->addWidget(box);
}

QString Address(const QLineEdit *box)
{
    const QString text = box->text().trimmed();
    return text.isEmpty() ? text : GlobalModule::EnsureHttpPrefix(text);
}
} // namespace

frmSubmissionAssistant::frmSubmissionAssistant(const CustomGuidedEngine &engine, QWidget *owner)
    : QDialog(owner)
    , txtEngineName(Named(new QLineEdit(engine.Name), u"txtEngineName"_s))
    , txtSubmissionURL(Named(new QLineEdit(engine.SubmissionURL), u"txtSubmissionURL"_s))
    , txtHelpURL(Named(new QLineEdit(engine.HelpURL), u"txtHelpURL"_s))
    , txtTitleLimit(Named(new QLineEdit(engine.TitleLimit), u"txtTitleLimit"_s))
    , txtDescLimit(Named(new QLineEdit(engine.DescriptionLimit), u"txtDescLimit"_s))
{
    Named(this, u"frmSubmissionAssistant"_s, 26400);
    setWindowTitle(u"Submission Assistant "_s);
    // The dates and texts of all missions are kept under the name.
    txtEngineName->setEnabled(engine.Name.isEmpty());
    for (QLineEdit *limit : {txtTitleLimit, txtDescLimit})
        FitToDigits(limit, 5);

    auto *layout = new QVBoxLayout(this);
    layout->setSizeConstraint(QLayout::SetFixedSize);
    layout->setSpacing(12);
    layout->addWidget(
        Named(new QLabel(u"Please fill out the following information for the Submission Assistant:"_s),
              u"lblInstructions"_s, 26415));
    QVBoxLayout *required = AddNumberedGroup(layout, u"fraEngine"_s, u"Engine Properties"_s, 26401);
    AddField(required, txtEngineName, u"Engine Name:"_s, 26405);
    AddField(required, txtSubmissionURL, u"URL to the submission page:"_s, 26404);
    QVBoxLayout *optional = AddNumberedGroup(layout, u"fraOptional"_s, u"Optional Properties"_s, 26408);
    AddField(optional, txtHelpURL, u"URL to the help or guide for submitting to this engine (optional):"_s,
             26414);
    AddField(optional, txtTitleLimit, u"Title Character Limit (optional):"_s, 26413);
    AddField(optional, txtDescLimit, u"Description Character Limit (optional):"_s, 26412);

    auto *cmdOK = Named(new QPushButton(u"OK"_s), u"cmdOK"_s, 26407);
    auto *cmdCancel = Named(new QPushButton(u"Cancel"_s), u"cmdCancel"_s, 26406);
    layout->addLayout(ButtonRow({}, {cmdOK, cmdCancel}));
    cmdOK->setDefault(true);
    Localisation::ApplyFormFonts(this);

    ConnectHandler(cmdOK, &QPushButton::clicked, this, &frmSubmissionAssistant::cmdOK_Click);
    connect(cmdCancel, &QPushButton::clicked, this, &QDialog::reject);
}

QString frmSubmissionAssistant::EditEngine(const QString &name, QWidget *owner)
{
    const CustomGuidedEngine engine =
        name.isEmpty() ? CustomGuidedEngine() : GuidedEngines::ReadCustomEngine(name);
    const auto dialog = CommonProcs::ShowModal(new frmSubmissionAssistant(engine, owner));
    return dialog && dialog->result() == Accepted ? dialog->Entered().Name : QString();
}

CustomGuidedEngine frmSubmissionAssistant::Entered() const
{
    return {.Name = txtEngineName->text().trimmed(),
            .SubmissionURL = Address(txtSubmissionURL),
            .HelpURL = Address(txtHelpURL),
            .TitleLimit = txtTitleLimit->text(),
            .DescriptionLimit = txtDescLimit->text()};
}

void frmSubmissionAssistant::cmdOK_Click()
{
    const CustomGuidedEngine engine = Entered();
    if (engine == CustomGuidedEngine()) {
        reject();
    } else if (engine.Name.isEmpty() || engine.SubmissionURL.isEmpty()) {
        (engine.Name.isEmpty() ? txtEngineName : txtSubmissionURL)->setFocus();
        Questions::Tell(8900, u"You must enter an Engine Name and Submission URL."_s, 8901, u"Incomplete"_s,
                        Questions::Icon::None);
    } else if (const QString problem = GuidedEngines::NameProblem(engine.Name);
               txtEngineName->isEnabled() && !problem.isEmpty()) {
        txtEngineName->setFocus();
        Questions::Tell(problem, u"Engine Name"_s, Questions::Icon::Warning);
    } else {
        GuidedEngines::UpdateCustomEngineConfig(engine);
        accept();
    }
}
