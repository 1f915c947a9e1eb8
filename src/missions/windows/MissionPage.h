#pragma once

#include "controls/Boxes.h"
#include "controls/CheckBox.h"
#include "platform/TextFunctions.h"
#include "platform/windows/Localisation.h"

#include <QLineEdit>

#include <functional>

/// A template can have no signal of its own.
class EditedPage : public QWidget {
    Q_OBJECT
signals:
    /// By the user or by the program, also while the page is loaded.
    void Changed();
};

/// A page of a mission window. A control made through it shows one field of the mission; the
/// page need not load, save or watch that control itself.
template <class Mission> class MissionPage : public EditedPage {
public:
    virtual void Load(const Mission &mission)
    {
        for (const Binding &binding : std::as_const(m_bindings))
            binding.Load(mission);
    }

    virtual void Save(Mission &mission) const
    {
        for (const Binding &binding : m_bindings)
            binding.Save(mission);
    }

protected:
    template <class Value> using Field = Value Mission::*;

    struct Binding {
        std::function<void(const Mission &)> Load;
        std::function<void(Mission &)> Save;
    };
    void Bind(const Binding &binding) { m_bindings += binding; }

    /// For a field that is a bool or an int.
    QCheckBox *AddCheckBox(const QString &name, const QString &caption, int textNumber, auto field)
    {
        auto *box = Named(new CheckBox(caption), name, textNumber);
        connect(box, &QCheckBox::toggled, this, &EditedPage::Changed);
        Bind({[=](const Mission &mission) { box->setChecked(mission.*field); },
              [=](Mission &mission) { mission.*field = box->isChecked(); }});
        return box;
    }

    QCheckBox *AddCheckBox(const QString &name, const QString &caption, auto field)
    {
        return AddCheckBox(name, caption, 0, field);
    }

    /// For any field that the two functions turn into a text and back.
    QLineEdit *AddBox(const QString &name, auto field, auto toText, auto fromText)
    {
        auto *box = Named(new QLineEdit, name);
        connect(box, &QLineEdit::textChanged, this, &EditedPage::Changed);
        Bind({[=](const Mission &mission) { SetWholeText(box, toText(mission.*field)); },
              [=](Mission &mission) { mission.*field = fromText(box->text()); }});
        return box;
    }

    /// A length of 0 is no limit.
    QLineEdit *AddTextBox(const QString &name, Field<QString> field, int maximumLength = 0)
    {
        QLineEdit *box = AddBox(name, field, std::identity(), std::identity());
        if (maximumLength > 0)
            box->setMaxLength(maximumLength);
        return box;
    }

    QLineEdit *AddTrimmedBox(const QString &name, Field<QString> field)
    {
        return AddBox(name, field, std::identity(), [](const QString &text) { return text.trimmed(); });
    }

    QLineEdit *AddNumberBox(const QString &name, Field<int> field)
    {
        const auto toText = [](int number) { return QString::number(number); };
        // A larger number would make the mission file unreadable.
        const auto fromText = [](const QString &text) {
            return TextFunctions::ToInt16(qBound<double>(INT16_MIN, TextFunctions::Val(text), INT16_MAX));
        };
        return FitToDigits(AddBox(name, field, toText, fromText));
    }

private:
    QList<Binding> m_bindings;
};
