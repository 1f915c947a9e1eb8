#include "platform/CommonProcs.h"

#include "platform/Localisation.h"

#include <QStringConverter>

using namespace Qt::StringLiterals;

namespace {

bool IsPlain(QChar character)
{
    const char16_t code = character.unicode();
    return code < 0x80 && (isalnum(code) || QStringView(u"-_.~").contains(character));
}

/// Bytes from an address: those that are UTF-8 are read so even where ANSI is the page.
QString DecodedBytes(const QByteArray &bytes, int codePage)
{
    if (codePage == Localisation::Ansi) {
        QStringDecoder decoder(QStringDecoder::Utf8,
                               QStringDecoder::Flag::Stateless | QStringDecoder::Flag::ConvertInitialBom);
        const QString text = decoder(bytes);
        if (!decoder.hasError())
            return text;
    }
    return Localisation::BytesToText(bytes, codePage);
}

int HexDigit(QChar character)
{
    const char16_t code = character.unicode();
    if (code >= u'0' && code <= u'9')
        return code - u'0';
    const char16_t letter = code | 0x20;
    return letter >= u'a' && letter <= u'f' ? letter - u'a' + 10 : -1;
}

/// The byte that "%" and two digits at the position stand for, -1 for anything else.
int EscapedByte(const QString &text, qsizetype position)
{
    if (position + 2 >= text.size() || text[position] != u'%')
        return -1;
    const int high = HexDigit(text[position + 1]);
    const int low = HexDigit(text[position + 2]);
    return high < 0 || low < 0 ? -1 : high * 16 + low;
}

/// The length of the scheme before ":", 0 without one.
qsizetype SchemeLength(QStringView address)
{
    const qsizetype colon = address.indexOf(u':');
    if (colon <= 0 || !address[0].isLetter())
        return 0;
    for (const QChar character : address.left(colon)) {
        if (character.unicode() >= 0x80
            || !(character.isLetterOrNumber() || character == u'+' || character == u'-' || character == u'.'))
            return 0;
    }
    // "localhost:8080" is a host and its port.
    const QStringView behind = address.mid(colon + 1);
    return !behind.isEmpty() && behind[0].isDigit() ? 0 : colon;
}

void ReadAuthority(QStringView authority, CommonProcs::UrlParts &parts)
{
    const qsizetype at = authority.lastIndexOf(u'@');
    parts.UserInfo = authority.left(std::max<qsizetype>(0, at)).toString();
    const QStringView host = authority.mid(at + 1);
    const qsizetype colon = host.indexOf(u':', std::max<qsizetype>(0, host.lastIndexOf(u']')));
    parts.Host = (colon < 0 ? host : host.left(colon)).toString();
    parts.Port = colon < 0 ? 0 : host.mid(colon + 1).toInt();
}

/// Resolves "." and ".." of a path.
QString WithoutDots(const QString &path)
{
    QStringList kept;
    const QStringList parts = path.split(u'/');
    for (qsizetype i = 0; i < parts.size(); ++i) {
        const QString &part = parts.at(i);
        const bool last = i + 1 == parts.size();
        if (part == u".."_s && kept.size() > 1)
            kept.removeLast();
        if (part != u"."_s && part != u".."_s)
            kept.append(part);
        else if (last)
            kept.append(QString());
    }
    return kept.join(u'/');
}

QString Composed(const CommonProcs::UrlParts &parts)
{
    QString address;
    if (!parts.Scheme.isEmpty())
        address += parts.Scheme + u':';
    if (!parts.Host.isEmpty() || parts.Scheme.compare("file"_L1, Qt::CaseInsensitive) == 0) {
        address += u"//"_s;
        if (!parts.UserInfo.isEmpty())
            address += parts.UserInfo + u'@';
        address += parts.Host;
        if (parts.Port != 0)
            address += u':' + QString::number(parts.Port);
    }
    address += parts.Path;
    if (!parts.Query.isNull())
        address += u'?' + parts.Query;
    if (!parts.Fragment.isNull())
        address += u'#' + parts.Fragment;
    return address;
}

} // namespace

namespace CommonProcs {

QString UrlEncode(const QString &text, bool keepBlanks, const QString &keep, int codePage)
{
    const int page =
        codePage == Localisation::Ansi && !Localisation::FitsAnsi(text) ? Localisation::Utf8 : codePage;
    const auto stays = [&](QChar character) {
        return IsPlain(character) || keep.contains(character)
            || (keepBlanks && (character == u' ' || character == u'"'));
    };
    QString encoded;
    for (qsizetype i = 0; i < text.size();) {
        if (stays(text[i])) {
            encoded += text[i++];
            continue;
        }
        const qsizetype start = i;
        while (i < text.size() && !stays(text[i]))
            ++i;
        for (const char byte : Localisation::TextToBytes(QStringView(text).mid(start, i - start), page))
            encoded += u'%' + ToHexPadded(uchar(byte), 2);
    }
    return encoded;
}

QString UrlDecode(const QString &text, int codePage)
{
    QString decoded;
    for (qsizetype i = 0; i < text.size();) {
        QByteArray bytes;
        for (int byte; (byte = EscapedByte(text, i)) >= 0; i += 3)
            bytes += char(byte);
        if (bytes.isEmpty())
            decoded += text[i++];
        else
            decoded += DecodedBytes(bytes, codePage);
    }
    return decoded;
}

UrlParts ParseUrl(const QString &address)
{
    UrlParts parts;
    QString rest = address.trimmed();
    if (const qsizetype hash = rest.indexOf(u'#'); hash >= 0) {
        parts.Fragment = rest.mid(hash + 1);
        rest.truncate(hash);
    }
    if (const qsizetype mark = rest.indexOf(u'?'); mark >= 0) {
        parts.Query = rest.mid(mark + 1);
        rest.truncate(mark);
    }
    if (const qsizetype scheme = SchemeLength(rest); scheme > 0) {
        parts.Scheme = rest.left(scheme);
        rest.remove(0, scheme + 1);
    }
    if (rest.startsWith("//"_L1)) {
        const qsizetype slash = rest.indexOf(u'/', 2);
        ReadAuthority(QStringView(rest).mid(2, slash < 0 ? -1 : slash - 2), parts);
        rest = slash < 0 ? QString() : rest.mid(slash);
    }
    parts.Path = rest;
    return parts;
}

QString CombineUrl(const UrlParts &base, const UrlParts &relative)
{
    UrlParts whole = relative;
    if (!relative.Scheme.isEmpty()) {
        whole.Path = WithoutDots(relative.Path);
        return Composed(whole);
    }
    whole.Scheme = base.Scheme;
    if (relative.Host.isEmpty()) {
        whole.UserInfo = base.UserInfo;
        whole.Host = base.Host;
        whole.Port = base.Port;
        if (relative.Path.isEmpty()) {
            whole.Path = base.Path;
            if (relative.Query.isNull())
                whole.Query = base.Query;
            return Composed(whole);
        }
        if (!relative.Path.startsWith(u'/')) {
            const QString folder = base.Path.left(base.Path.lastIndexOf(u'/') + 1);
            whole.Path = (folder.isEmpty() && !base.Host.isEmpty() ? u"/"_s : folder) + relative.Path;
        }
    }
    whole.Path = WithoutDots(whole.Path);
    return Composed(whole);
}

QString CombineUrl(const QString &base, const QString &relative)
{
    return CombineUrl(ParseUrl(base), ParseUrl(relative));
}

} // namespace CommonProcs
