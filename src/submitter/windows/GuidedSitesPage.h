#pragma once

#include "submitter/GuidedEngines.h"

#include <QWidget>

#include <functional>

class MultiList;
class QLabel;
class QPushButton;

/// "2. Choose Site": the guided engines, the ways to their pages, and the user's own engines.
class GuidedSitesPage : public QWidget {
    Q_OBJECT
public:
    explicit GuidedSitesPage(QWidget *parent = nullptr);

    /// Without a name while the list is empty.
    GuidedEngine CurrentEngine() const;
    bool HasBuiltInEngines() const;
    /// Fills the column of dates with the text that is given for each engine.
    void UpdateLastSubmittedDate(const std::function<QString(const QString &engine)> &dateText);

signals:
    /// Another engine is current, or the list is a new one.
    void EngineChosen();
    /// After EngineChosen.
    void EngineDeleted(const QString &engine);

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    void LoadGuidedEngines(const QString &current, int elseRow);
    void EditEngine(const QString &name);

    void mlstGuidedSubmissions_Click();
    void cmdGoDirectory_Click();
    void cmdSubmitPage_Click();
    void cmdDeleteEngine_Click();

    QList<GuidedEngine> m_engines;

    MultiList *mlstGuidedSubmissions;
    QLabel *lblNoEngines;
    QPushButton *cmdGoDirectory;
    QPushButton *cmdSubmitPage;
    QPushButton *cmdEditEngine;
    QPushButton *cmdDeleteEngine;
};
