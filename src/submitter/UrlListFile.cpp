#include "submitter/UrlListFile.h"

#include "core/CFile.h"
#include "platform/CommonProcs.h"
#include "platform/Localisation.h"
#include "platform/SameFile.h"

#include <QRegularExpression>
#include <QStringDecoder>

using namespace Qt::StringLiterals;

std::optional<QString> UrlListFile::Read(const QString &path)
{
    CFile file;
    if (!file.OpenFile(path, CFile::ReadBytes, true))
        return {};
    // Editors and spreadsheets write Unicode, with or without a mark, or ANSI.
    const QByteArray bytes = file.Number()->readAll();
    QStringDecoder unicode(QStringConverter::encodingForData(bytes).value_or(QStringConverter::Utf8));
    const QString text = unicode(bytes);
    return unicode.hasError() ? Localisation::BytesToText(bytes) : text;
}

void UrlListFile::Write(const QString &path, const QString &text)
{
    const QByteArray bytes = text.toUtf8() + "\r\n";
    QString cause;
    do
        cause = CommonProcs::ReplaceFile(CommonProcs::RealPath(path), bytes);
    while (!cause.isEmpty() && CFile::AskToRetry(path, cause));
}

std::optional<QStringList> UrlListFile::Addresses(const QString &text,
                                                  const std::function<bool()> &commasSeparate)
{
    QStringList addresses;
    std::optional<bool> atCommas;
    for (const QString &line : text.split(QRegularExpression(u"[\r\n]"_s))) {
        if (!atCommas && line.contains(u','))
            atCommas = commasSeparate();
        for (const QString &item : atCommas == true ? line.split(u',') : QStringList(line)) {
            const QString address = item.trimmed();
            if (address.contains(u' '))
                return {};
            if (!address.isEmpty())
                addresses.append(address);
        }
    }
    return addresses;
}
