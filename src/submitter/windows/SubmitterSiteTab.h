#pragma once

#include "submitter/windows/SubmitterTab.h"

class DomainBox;
class QVBoxLayout;

/// "1. Web Site": the domain, and what every engine wants to know.
class SubmitterSiteTab : public SubmitterTab {
    Q_OBJECT
public:
    SubmitterSiteTab();

    DomainBox *const cboDomain;

    /// What the box holds, in the form in which missions keep it.
    QString Domain() const;

    void Load(const SubmitterMission &mission) override;
    void Save(SubmitterMission &mission) const override;
    std::optional<SubmitterProblem> Check(const SubmitterPages &rows) override;

private:
    void AddDomain(QVBoxLayout *layout);
    void AddPrimaryInformation(QVBoxLayout *layout);

    QLineEdit *txtName;
};
