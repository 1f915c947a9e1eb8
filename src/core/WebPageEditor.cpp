#include "core/WebPageEditor.h"

#include "platform/CommonModule.h"
#include "platform/Questions.h"

#include <QProcess>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

void WebPageEditor::Start(const QString &editor, const QString &file)
{
    if (!editor.isEmpty() && QProcess::startDetached(editor, {file}))
        return;
    Questions::Tell(
        GetLocalizedText(8703, u"Error Attempting to Load your Editor: \\r\\n%1"_s, {{u"%1"_s, editor}}),
        GetLocalizedText(8704, u"Program Load Error"_s), Questions::Icon::Warning);
}
