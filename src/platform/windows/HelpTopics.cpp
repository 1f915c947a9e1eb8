#include "platform/windows/HelpTopics.h"

#include "platform/ConnectHandler.h"

#include <QAbstractButton>
#include <QShortcut>

namespace {
HelpTopics::Viewer &CurrentViewer()
{
    static HelpTopics::Viewer viewer;
    return viewer;
}
} // namespace

void HelpTopics::Show(int topic)
{
    if (CurrentViewer())
        CurrentViewer()(topic);
}

void HelpTopics::Offer(QAbstractButton *button, const std::function<int()> &topic)
{
    ConnectHandler(button, &QAbstractButton::clicked, button, [topic] { Show(topic()); });
    QObject::connect(new QShortcut(Qt::Key_F1, button), &QShortcut::activated, button,
                     &QAbstractButton::click);
}

void HelpTopics::Offer(QAbstractButton *button, int topic)
{
    Offer(button, [topic] { return topic; });
}

void HelpTopics::ShowOnF1(QWidget *window, int topic)
{
    ConnectHandler(new QShortcut(Qt::Key_F1, window), &QShortcut::activated, window,
                   [topic] { Show(topic); });
}

void HelpTopics::SetViewer(const Viewer &viewer)
{
    CurrentViewer() = viewer;
}
