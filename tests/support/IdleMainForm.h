#pragma once

#include "core/windows/MainFormHost.h"

/// Stands in for the main window towards other windows, while it lives: it opens nothing.
class IdleMainForm : public MainFormHost {
public:
    IdleMainForm() = default;
    ~IdleMainForm() override { SetCurrent(m_earlier); }
    Q_DISABLE_COPY_MOVE(IdleMainForm)

    void InitChildForm(QWidget *) override { }
    void FinalizeChildForm(QWidget *) override { }
    void UpdateCommands() override { }
    QWidget *NewMission(MissionType) override { return nullptr; }
    QWidget *OpenFile(const QString &, bool, bool) override { return nullptr; }
    void AddPagesToSubmitter(const QString &, const QStringList &, QWidget *) override { }
    QString GetOpenFilename(const QString &, const QString &, const QString &, const QString &) override
    {
        return {};
    }
    bool OpenURL(const QString &, bool) override { return false; }
    bool OpenMissionResultsFile(const QString &, QWidget *) override { return false; }
    void InitToolbar(bool) override { }
    void ShowListMenuBar(bool) override { }
    void ApplyToolSettings() override { }

private:
    MainFormHost *const m_earlier = SetCurrent(this);
};
