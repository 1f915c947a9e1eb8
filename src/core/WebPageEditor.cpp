#include "core/WebPageEditor.h"

#include "core/GlobalModule.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/Questions.h"

#include <QProcess>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

QString WebPageEditor::SettingHint()
{
    return u"\r\n\r\nChoose your editor in the Application Settings, tab 1."_s;
}

void WebPageEditor::Start(const QString &editor, const QString &file)
{
    if (!editor.isEmpty() && QProcess::startDetached(editor, {file}))
        return;
    Questions::Tell(
        GetLocalizedText(8703, u"Error Attempting to Load your Editor: \\r\\n%1"_s, {{u"%1"_s, editor}})
            + SettingHint(),
        GetLocalizedText(8704, u"Program Load Error"_s), Questions::Icon::Warning);
}

void WebPageEditor::Open(const QString &file)
{
    const QString editor = GlobalModule::GetWebPageEditorPath();
    if (CommonProcs::FileExists(editor))
        Start(editor, file);
    else
        Questions::Tell((editor.isEmpty()
                             ? u"No editor was found on this computer."_s
                             : GetLocalizedText(8701, u"The Editor Path you have supplied is invalid!"_s))
                            + SettingHint(),
                        GetLocalizedText(8702, u"Bad Editor Path"_s), Questions::Icon::Warning);
}
