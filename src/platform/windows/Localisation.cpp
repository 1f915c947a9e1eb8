#include "platform/windows/Localisation.h"

#include "platform/CommonModule.h"

#include <QAbstractButton>
#include <QAction>
#include <QGroupBox>
#include <QLabel>
#include <QMenu>

namespace {
const char *CaptionProperty(const QObject *object)
{
    if (qobject_cast<const QLabel *>(object) || qobject_cast<const QAbstractButton *>(object)
        || qobject_cast<const QAction *>(object))
        return "text";
    if (qobject_cast<const QGroupBox *>(object) || qobject_cast<const QMenu *>(object))
        return "title";
    const auto *widget = qobject_cast<const QWidget *>(object);
    return widget && widget->isWindow() ? "windowTitle" : nullptr;
}

void LocaliseCaption(QObject *object)
{
    const int number = object->property("Tag").toInt();
    const char *caption = number > 0 ? CaptionProperty(object) : nullptr;
    if (caption)
        object->setProperty(caption,
                            CommonModule::GetLocalizedText(number, object->property(caption).toString()));
}
} // namespace

void Localisation::ApplyFormFonts(QWidget *window)
{
    LocaliseCaption(window);
    const auto children = window->findChildren<QObject *>();
    for (QObject *child : children)
        LocaliseCaption(child);
    if (window->metaObject()->indexOfMethod("UpdateFonts()") >= 0)
        QMetaObject::invokeMethod(window, "UpdateFonts");
}
