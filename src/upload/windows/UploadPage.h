#pragma once

#include "upload/UploadMission.h"
#include "upload/UploadProblem.h"

#include <QWidget>

class QAbstractButton;
class QCheckBox;
class QLineEdit;

/// A page of the upload window. Its controls show some fields of the mission.
class UploadPage : public QWidget {
public:
    virtual void Load(const UploadMission &mission);
    virtual void Save(UploadMission &mission) const;
    /// Null when the field is on another page.
    virtual QWidget *ControlFor(UploadField /*field*/) const { return nullptr; }

protected:
    /// Controls that Load and Save look after.
    QLineEdit *NewTextBox(const QString &name, QString UploadMission::*field);
    QCheckBox *NewCheckBox(const QString &name, const QString &caption, int textNumber,
                           bool UploadMission::*field);

    /// Lets the user choose a folder for the box.
    void BrowseInto(QLineEdit *box, const QString &startFolder, const QString &title);
    /// The controls can be used only while the box is ticked.
    static void EnableWith(QAbstractButton *box, const QList<QWidget *> &controls);

private:
    QList<std::pair<QLineEdit *, QString UploadMission::*>> m_textBoxes;
    QList<std::pair<QCheckBox *, bool UploadMission::*>> m_checkBoxes;
};
