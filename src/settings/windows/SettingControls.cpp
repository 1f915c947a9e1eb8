#include "settings/windows/SettingControls.h"

#include "controls/CheckBox.h"
#include "platform/windows/Localisation.h"

#include <QBoxLayout>
#include <QLineEdit>

QCheckBox *SettingControls::AddCheckBox(QBoxLayout *layout, const QString &name, const QString &caption,
                                        bool ApplicationSettings::*value)
{
    auto *box = Named(new CheckBox(caption), name);
    layout->addWidget(box);
    Add(box, value);
    return box;
}

QLineEdit *SettingControls::AddTextBox(const QString &name, QString ApplicationSettings::*value)
{
    auto *box = Named(new QLineEdit, name);
    m_boxes.append({box, value});
    return box;
}

void SettingControls::Add(QAbstractButton *button, bool ApplicationSettings::*value)
{
    m_buttons.append({button, value});
}

void SettingControls::Show(const ApplicationSettings &settings) const
{
    // Buttons first: some fill empty boxes.
    for (const auto &[button, value] : m_buttons)
        button->setChecked(settings.*value);
    for (const auto &[box, value] : m_boxes)
        box->setText(settings.*value);
}

ApplicationSettings SettingControls::Read() const
{
    ApplicationSettings settings;
    for (const auto &[button, value] : m_buttons)
        settings.*value = button->isChecked();
    for (const auto &[box, value] : m_boxes)
        settings.*value = box->text();
    return settings;
}
