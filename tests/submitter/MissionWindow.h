#pragma once

#include "controls/CmDialog.h"
#include "controls/TabControl.h"
#include "controls/TreeList.h"
#include "engines/windows/frmEngines.h"
#include "missions/windows/DomainBox.h"
#include "platform/windows/CommonProcs.h"
#include "submitter/windows/SubmissionList.h"
#include "submitter/windows/frmLogin.h"
#include "submitter/windows/frmSubmitter.h"
#include "support/Asked.h"
#include "support/Controls.h"
#include "support/SubmissionSites.h"
#include "support/Typing.h"

#include <QAction>
#include <QCheckBox>
#include <QPointer>

/// The buttons for the next boxes; earlier boxes, and answers that none took, are forgotten.
/// Only without a presenter of boxes.
inline void WillAnswer(const QList<int> &buttons)
{
    while (Questions::Ask({}) != 0) { }
    Questions::TakeAsked();
    Questions::AnswerBeforehand(buttons);
}

/// A submitter window and what a user does in it.
class MissionWindow {
public:
    /// With a new mission, or with that of the file.
    explicit MissionWindow(const QString &file = {})
    {
        if (file.isEmpty())
            CommonProcs::ActivateForm(Form);
        else if (!Form->OpenMission(file))
            return;
        if (!QTest::qWaitForWindowActive(Form))
            qFatal("The window does not show");
    }
    ~MissionWindow() { delete Form; }
    Q_DISABLE_COPY_MOVE(MissionWindow)

    /// The control, on its tab.
    template <class Control = QWidget> Control *At(const char *name) const
    {
        auto *control = Find<Control>(*Form, QLatin1StringView(name));
        TabControl::Reveal(control);
        return control;
    }
    void Click(const char *name) const { Press(*Form, At(name)->objectName()); }
    void Enter(const char *name, const QString &text) const { Type(At(name), text); }
    QString Text(const char *name) const { return TextOf(*Form, QLatin1StringView(name)); }

    /// Ticks just these in the chooser that opens next, where `first` is done before.
    static void ChooseSites(const QStringList &sites, const std::function<void(QDialog &)> &first = {})
    {
        InDialog<frmEngines>([=](QDialog &chooser) {
            auto *tree = Find<TreeList>(chooser, QStringLiteral("lstEngines(0)"));
            for (int item = 0; item < tree->Count(); ++item) {
                tree->SetCurrentIndex(item);
                if (tree->Selected(item) != sites.contains(tree->List(item)))
                    QTest::keyClick(tree, Qt::Key_Space);
            }
            if (first)
                first(chooser);
            Press(chooser, QStringLiteral("cmdOK"));
        });
    }

    /// Gives the account of the members' directory when it is asked for after the chooser.
    static void LogInAfter(QDialog &)
    {
        InDialog<frmLogin>([](QDialog &login) {
            Type(Find(login, QStringLiteral("txtUserName")), SubmissionSites::UserName);
            Type(Find(login, QStringLiteral("txtPassword")), SubmissionSites::Password);
            Press(login, QStringLiteral("cmdOK"));
        });
    }

    /// What every run needs, and no pauses between its requests.
    void FillIn(const QString &domain) const
    {
        Enter("cboDomain", domain);
        Enter("txtName", QStringLiteral("Anna Leaf"));
        Enter("txtEmail", QStringLiteral("anna@shop.test"));
        Click("chkSlowSubmit");
    }

    void AddPages(const QStringList &pages, const QStringList &sites,
                  const std::function<void(QDialog &)> &inChooser = {}) const
    {
        Enter("txtPageName", pages.join(u','));
        if (pages.size() > 1)
            WillAnswer({1}); // at the commas
        ChooseSites(sites, inChooser);
        QTest::keyClick(At("txtPageName"), Qt::Key_Return);
        Questions::TakeAsked();
    }

    void SaveAs(const QString &file) const
    {
        CmDialog::AnswerBeforehand({{file}});
        Form->mnuFileSaveAs->trigger();
    }

    bool WaitForEndOfRun() const
    {
        return QTest::qWaitFor([this] { return Form->mnuMissionStart->isEnabled(); }, 120'000);
    }

    /// "x page engine" for a ticked row, "- page engine" for another.
    QStringList Rows() const
    {
        QStringList rows;
        for (const SubmitterPage &row : List->Rows())
            rows +=
                QStringList{QChar(row.Selected ? u'x' : u'-'), row.Page, row.Engine.section(u' ', 0, 0)}.join(
                    u' ');
        return rows;
    }

    QPointer<frmSubmitter> Form = new frmSubmitter;
    SubmissionList *List = Form->findChild<SubmissionList *>();
};
