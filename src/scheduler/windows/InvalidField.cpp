#include "scheduler/windows/InvalidField.h"

#include "controls/TabControl.h"
#include "platform/CommonModule.h"
#include "platform/Questions.h"

using namespace Qt::StringLiterals;

bool ReportInvalidField(QWidget *control, const QString &text, const QString &title)
{
    TabControl::Reveal(control);
    Questions::Tell(text, title, Questions::Icon::Warning);
    return false;
}

bool ReportInvalidField(QWidget *control, const QString &text)
{
    return ReportInvalidField(control, text, CommonModule::GetLocalizedText(10952, u"Validation Error"_s));
}
