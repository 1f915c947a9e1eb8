#include "core/windows/Validate.h"

#include "platform/CommonModule.h"
#include "platform/Questions.h"

#include <QApplication>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPlainTextEdit>

using namespace Qt::StringLiterals;

namespace {
constexpr char MethodProperty[] = "ValidationMethod";

void SelectText(QLineEdit *line, const QString &text)
{
    const qsizetype start = line->text().indexOf(text);
    if (start >= 0)
        line->setSelection(int(start), int(text.size()));
}

void SelectText(QPlainTextEdit *lines, const QString &text)
{
    const QTextCursor found = lines->document()->find(text, 0, QTextDocument::FindCaseSensitively);
    if (!found.isNull())
        lines->setTextCursor(found);
}

class KeyFilter : public QObject {
public:
    using QObject::QObject;

    bool eventFilter(QObject *control, QEvent *event) override
    {
        return event->type() == QEvent::KeyPress
            && Validate::VALIDATEKEYS(static_cast<QWidget *>(control), *static_cast<QKeyEvent *>(event));
    }
};
} // namespace

namespace Validate {

bool ValidateEmailAddressField(QWidget *box, EmailField field)
{
    auto *line = qobject_cast<QLineEdit *>(box);
    auto *lines = qobject_cast<QPlainTextEdit *>(box);
    const EmailLines result = CheckEmailLines(line ? line->text() : lines->toPlainText(), field);
    if (result.Valid) {
        line ? line->setText(result.Text) : lines->setPlainText(result.Text);
        return true;
    }
    Questions::Tell(result.Message, CommonModule::GetLocalizedText(7506, u"Invalid Field"_s));
    if (!result.InvalidLine.isEmpty())
        line ? SelectText(line, result.InvalidLine) : SelectText(lines, result.InvalidLine);
    box->setFocus();
    return false;
}

void SetValidationMethod(QWidget *control, const QString &method)
{
    if (!control->property(MethodProperty).isValid())
        control->installEventFilter(new KeyFilter(control));
    control->setProperty(MethodProperty, method);
}

bool VALIDATEKEYS(const QWidget *control, const QKeyEvent &key)
{
    if (!control->property(MethodProperty).toString().contains("[NUM]"_L1))
        return false;
    // Keys without a character (arrows, Tab, Ctrl+V) are no typing.
    const QString typed = key.text();
    if (typed.isEmpty() || !typed.at(0).isPrint() || (typed.at(0) >= u'0' && typed.at(0) <= u'9'))
        return false;
    QApplication::beep();
    return true;
}
} // namespace Validate
