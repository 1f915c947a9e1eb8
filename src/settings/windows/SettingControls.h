#pragma once

#include "settings/ApplicationSettings.h"

#include <QList>

#include <utility>

class QAbstractButton;
class QBoxLayout;
class QCheckBox;
class QLineEdit;

/// The controls that each show one of the program's settings.
class SettingControls {
public:
    /// Below what the layout holds already.
    QCheckBox *AddCheckBox(QBoxLayout *layout, const QString &name, const QString &caption,
                           bool ApplicationSettings::*value);
    QLineEdit *AddTextBox(const QString &name, QString ApplicationSettings::*value);
    void Add(QAbstractButton *button, bool ApplicationSettings::*value);

    void Show(const ApplicationSettings &settings) const;
    ApplicationSettings Read() const;

private:
    QList<std::pair<QAbstractButton *, bool ApplicationSettings::*>> m_buttons;
    QList<std::pair<QLineEdit *, QString ApplicationSettings::*>> m_boxes;
};
