#pragma once

#include "core/SiteDefinition.h"
#include "missions/windows/MissionPage.h"
#include "submitter/SiteTexts.h"
#include "submitter/SubmitterMission.h"

#include <optional>

class Keywords;
class QComboBox;
class QLabel;
class QVBoxLayout;

/// Why a mission cannot run, and where the user mends it.
struct SubmitterProblem {
    QString Message; ///< empty: the user knows already
    QWidget *Control;

    static std::optional<SubmitterProblem> Of(const std::optional<SiteTextsCheck::Finding> &finding,
                                              const Keywords *control);
};

/// A page of the submitter window.
class SubmitterTab : public MissionPage<SubmitterMission> {
    Q_OBJECT
public:
    /// The user comes to the page, which may depend on the rows of the submission list.
    virtual void Enter(const SubmitterPages & /*rows*/) { }
    /// Before a run; may tidy the entries, and ask the user.
    virtual std::optional<SubmitterProblem> Check(const SubmitterPages & /*rows*/) { return std::nullopt; }

signals:
    /// The user is to mend this control: the window turns to it.
    void AttentionNeeded(QWidget *control);
    /// The user follows the notice that there are no sites.
    void GuidedWanted();

protected:
    /// Offers a list of the submitter's engine store. A value that is not on it stays in the mission.
    QComboBox *AddChoice(const QString &name, SiteDefinition::Name list, Field<QString> field);
    /// Says that no site takes automated submissions, and leads to the guided ones.
    void AddNoSitesNotice(QVBoxLayout *layout);
    /// The label above a page that only some engines need.
    static void ShowNeed(QLabel *label, bool needed, const QString &explanation);
};
