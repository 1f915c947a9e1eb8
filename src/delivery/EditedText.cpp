#include "delivery/EditedText.h"

#include "platform/CommonProcs.h"
#include "platform/Localisation.h"

#include <QFile>
#include <QStringDecoder>

std::optional<QString> ReadEditedText(const QString &path)
{
    QFile file(CommonProcs::NormalizePath(path));
    if (!file.open(QIODevice::ReadOnly))
        return {};
    const QByteArray bytes = file.readAll();
    QStringDecoder utf8(QStringDecoder::Utf8, QStringDecoder::Flag::Stateless);
    const QString text = utf8(bytes);
    return utf8.hasError() ? Localisation::BytesToText(bytes) : text;
}
