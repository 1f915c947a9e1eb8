#pragma once

#include "scheduler/PoliteDefault.h"

#include <QWidget>

#include <optional>

class Profile;
class QCheckBox;
class QLineEdit;

/// A check box, and below it a sentence with two numbers to fill in: RETRY(3,15) and its like.
class PairOption : public QWidget {
    Q_OBJECT
public:
    struct Caption {
        QString Name;
        int Number;
        QString Text;
    };
    struct Field {
        QString Name;
        int Least;
        QString Missing; ///< the message for an empty one
        QString Invalid;
    };
    struct Form {
        PairToken Token;
        Caption Box;
        Caption Before;
        Field First;
        Caption Between;
        Field Second;
        Caption After;
        bool IsRange = true; ///< the first is never the larger
    };
    explicit PairOption(const Form &form);

    QString Word() const { return m_form.Token.Word; }
    /// Nothing while it is off, or a field is empty.
    std::optional<QString> Arguments() const;

    /// For an event that has got a mission to which it applies.
    void Offer(bool on);
    /// Off, empty and out of reach.
    void Withdraw();

    /// The arguments in the event's command line stand in for missing keys.
    void Load(const Profile &store, const QString &section, const std::optional<QString> &inLine);
    void Save(Profile &store, const QString &section) const;
    /// Tells the first fault; without one it tidies the numbers.
    bool Validate();

signals:
    /// Of the arguments
    void Changed();

private:
    void Set(bool on, const QString &first, const QString &second);
    void Toggled(bool on);
    void TellChange();

    Form m_form;
    QCheckBox *m_box;
    QLineEdit *m_first;
    QLineEdit *m_second;
    std::optional<QString> m_told;
    bool m_setting = false;
};
