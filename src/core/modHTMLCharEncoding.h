#pragma once

#include <QString>

/// HTML character references.
namespace modHTMLCharEncoding {
/// A decoded character is never decoded again.
QString DecodeHtmlEntities(const QString &text);
/// One reference from "&" through ";"; empty when it is unknown.
QString DecodeEntityReference(QStringView reference);

struct Forms {
    QString Named;
    QString Decimal;
    QString Hexadecimal;
};
/// The text in the three ways in which a page may write it.
Forms EncodeHtmlEntityForms(const QString &text);
Forms EncodeCharEntityForms(QChar character);
} // namespace modHTMLCharEncoding
