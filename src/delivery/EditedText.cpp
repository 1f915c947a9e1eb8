#include "delivery/EditedText.h"

#include "platform/CommonProcs.h"
#include "platform/Localisation.h"

#include <QFile>
#include <QRegularExpression>
#include <QStringDecoder>

using namespace Qt::StringLiterals;

std::optional<QString> ReadEditedText(const QString &path)
{
    QFile file(CommonProcs::NormalizePath(path));
    if (!file.open(QIODevice::ReadOnly))
        return {};
    const QByteArray bytes = file.readAll();
    const auto unicode = QStringDecoder::encodingForData(bytes).value_or(QStringDecoder::Utf8);
    QStringDecoder decoder(unicode, QStringDecoder::Flag::Stateless);
    const QString text = decoder(bytes);
    return decoder.hasError() ? Localisation::BytesToText(bytes) : text;
}

bool IsHtml(const QString &text)
{
    static const QRegularExpression tagFirst(u"^\\s*(<!--.*?-->\\s*)*<[!?]?[a-z][a-z0-9]*[\\s/>]"_s,
                                             QRegularExpression::CaseInsensitiveOption
                                                 | QRegularExpression::DotMatchesEverythingOption);
    return tagFirst.match(text).hasMatch();
}
