#include "upload/windows/UploadPage.h"

#include "platform/windows/CommonProcs.h"
#include "platform/windows/Localisation.h"

#include <QCheckBox>
#include <QLineEdit>

void UploadPage::Load(const UploadMission &mission)
{
    for (const auto &[box, field] : std::as_const(m_textBoxes))
        box->setText(mission.*field);
    for (const auto &[box, field] : std::as_const(m_checkBoxes))
        box->setChecked(mission.*field);
}

void UploadPage::Save(UploadMission &mission) const
{
    for (const auto &[box, field] : m_textBoxes)
        mission.*field = box->text();
    for (const auto &[box, field] : m_checkBoxes)
        mission.*field = box->isChecked();
}

QLineEdit *UploadPage::NewTextBox(const QString &name, QString UploadMission::*field)
{
    return m_textBoxes.emplace_back(Named(new QLineEdit, name), field).first;
}

QCheckBox *UploadPage::NewCheckBox(const QString &name, const QString &caption, int textNumber,
                                   bool UploadMission::*field)
{
    return m_checkBoxes.emplace_back(Named(new QCheckBox(caption), name, textNumber), field).first;
}

void UploadPage::BrowseInto(QLineEdit *box, const QString &startFolder, const QString &title)
{
    if (const QString folder = CommonProcs::BrowseForFolder(startFolder, this, title); !folder.isEmpty())
        box->setText(folder);
}

void UploadPage::EnableWith(QAbstractButton *box, const QList<QWidget *> &controls)
{
    for (QWidget *control : controls) {
        control->setEnabled(box->isChecked());
        connect(box, &QAbstractButton::toggled, control, &QWidget::setEnabled);
    }
}
