#include "platform/Questions.h"

#include "platform/AppInfo.h"
#include "platform/CommonModule.h"
#include "platform/ConnectHandler.h"
#include "platform/FailSafe.h"
#include "platform/RunTimeError.h"

using namespace Qt::StringLiterals;

namespace {

Questions::Presenter g_presenter;
QList<int> g_answers;
QList<Questions::Box> g_asked;

void LogBox(const Questions::Box &box)
{
    if (!box.HideText)
        FailSafe::Note(box.Title + u": "_s + (QStringList(box.Text) + box.List).join("\r\n"_L1));
}

} // namespace

namespace Questions {

int Ask(Box &box)
{
    if (GlobalModule::UnattendedRun) {
        LogBox(box);
        return 0;
    }
    if (!g_answers.isEmpty() || !g_presenter) {
        g_asked.append(box);
        if (!g_answers.isEmpty())
            return g_answers.takeFirst();
        LogBox(box);
        return 0;
    }
    return g_presenter(box);
}

int Ask(Box &&box)
{
    return Ask(box);
}

void Tell(const QString &text, const QString &title, Icon picture)
{
    Ask({.Text = text, .Title = title, .Picture = picture});
}

void Tell(int textNumber, const QString &text, int titleNumber, const QString &title, Icon picture)
{
    Tell(CommonModule::GetLocalizedText(textNumber, text), CommonModule::GetLocalizedText(titleNumber, title),
         picture);
}

bool Confirm(const QString &text, const QString &title, Icon picture, bool defaultYes,
             const QStringList &list)
{
    return Ask({.Text = text,
                .Title = title,
                .Picture = picture,
                .Buttons = {CommonModule::GetLocalizedText(8736, u"&Yes"_s),
                            CommonModule::GetLocalizedText(8737, u"&No"_s)},
                .DefaultButton = defaultYes ? 1 : 2,
                .List = list})
        == 1;
}

void SetPresenter(const Presenter &presenter)
{
    g_presenter = presenter;
}

void AnswerBeforehand(const QList<int> &buttons)
{
    g_answers += buttons;
}

QList<Box> TakeAsked()
{
    return std::exchange(g_asked, {});
}

} // namespace Questions

void Handlers::ReportEscaped(const std::exception &error)
{
    FailSafe::ReportError(error);
    const auto *known = dynamic_cast<const RunTimeError *>(&error);
    // The log has it already.
    Questions::Ask({.Text = known ? known->Description : QString::fromUtf8(error.what()),
                    .Title = AppInfo::ProductName(),
                    .Picture = Questions::Icon::Error,
                    .HideText = true});
}
