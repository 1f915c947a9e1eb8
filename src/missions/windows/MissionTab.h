#pragma once

#include "missions/MissionDataType.h"

#include <QWidget>

class QCheckBox;
class QLineEdit;

/// A page of the ranking mission window. The controls that it makes through this base show
/// one field of the mission each, and need no further code.
class MissionTab : public QWidget {
    Q_OBJECT
public:
    virtual void Load(const MissionDataType &mission);
    virtual void Save(MissionDataType &mission) const;

    /// Also a text that is longer than the user could type.
    static void SetWholeText(QLineEdit *box, const QString &text);

signals:
    /// By the user or by the program.
    void Changed();

protected:
    QCheckBox *AddCheckBox(const QString &name, const QString &caption, int textNumber,
                           int MissionDataType::*field);
    /// A length of 0 is no limit.
    QLineEdit *AddTextBox(const QString &name, QString MissionDataType::*field, int maximumLength = 0);
    QLineEdit *AddNumberBox(const QString &name, int MissionDataType::*field, int digits);
    /// A text that is no date counts as none.
    QLineEdit *AddDateBox(const QString &name, double MissionDataType::*field);

private:
    QLineEdit *NewBox(const QString &name, int maximumLength);

    template <class Control, class Value>
    using Fields = QList<std::pair<Control *, Value MissionDataType::*>>;
    Fields<QCheckBox, int> m_switches;
    Fields<QLineEdit, QString> m_texts;
    Fields<QLineEdit, int> m_numbers;
    Fields<QLineEdit, double> m_dates;
};
