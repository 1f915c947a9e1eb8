#pragma once

#include "submitter/SiteTexts.h"
#include "submitter/SubmitterMission.h"

#include <QWidget>

#include <functional>
#include <optional>

class Keywords;
class QCheckBox;
class QComboBox;
class QLabel;
class QLineEdit;
class QVBoxLayout;

/// Why a mission cannot run, and where the user mends it.
struct SubmitterProblem {
    QString Message; ///< empty: the user knows already
    QWidget *Control;

    static std::optional<SubmitterProblem> Of(const std::optional<SiteTextsCheck::Finding> &finding,
                                              const Keywords *control);
};

/// A page of the submitter window. A control made through it shows one field of the mission;
/// the page need not load, save or watch that control itself.
class SubmitterTab : public QWidget {
    Q_OBJECT
public:
    virtual void Load(const SubmitterMission &mission);
    virtual void Save(SubmitterMission &mission) const;
    /// The user comes to the page, which may depend on the rows of the submission list.
    virtual void Enter(const SubmitterPages & /*rows*/) { }
    /// Before a run; may tidy the entries, and ask the user.
    virtual std::optional<SubmitterProblem> Check(const SubmitterPages & /*rows*/) { return std::nullopt; }

signals:
    /// Also while the page is loaded.
    void Changed();
    /// The user is to mend this control: the window turns to it.
    void AttentionNeeded(QWidget *control);
    /// The user follows the notice that there are no sites.
    void GuidedWanted();

protected:
    template <class Value> using Field = Value SubmitterMission::*;

    QLineEdit *TextLine(const QString &name, Field<QString> field);
    QLineEdit *NumberLine(const QString &name, Field<int> field);
    /// For a number that the mission keeps as it was typed.
    QLineEdit *NumberLine(const QString &name, Field<QString> field);
    QCheckBox *CheckBox(const QString &name, const QString &caption, Field<bool> field);
    /// Offers a list of the submitter's engine store. A value that is not on it stays in the mission.
    QComboBox *Choice(const QString &name, const QString &listKey, Field<QString> field);

    /// The controls are enabled only while the box is ticked.
    static void DependOn(QCheckBox *box, const QList<QWidget *> &controls);
    /// Says that no site takes automated submissions, and leads to the guided ones.
    void AddNoSitesNotice(QVBoxLayout *layout);
    /// The label above a page that only some engines need.
    static void ShowNeed(QLabel *label, bool needed, const QString &explanation);

private:
    struct Binding {
        std::function<void(const SubmitterMission &)> Load;
        std::function<void(SubmitterMission &)> Save;
    };
    QList<Binding> m_bindings;
};
