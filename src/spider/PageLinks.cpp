#include "spider/PageLinks.h"

#include "core/TagReader.h"
#include "engines/EngineText.h"
#include "platform/CommonProcs.h"
#include "platform/TextFunctions.h"

using namespace Qt::StringLiterals;
using CommonProcs::UrlParts;
using TextFunctions::SameText;

namespace {
constexpr qsizetype LongestAddress = 8192; // servers refuse longer ones

/// Percent-encodes the blanks and what lies beyond ASCII.
QString Escaped(const QByteArray &bytes)
{
    QString text;
    for (const char byte : bytes) {
        const bool isPlain = uchar(byte) > ' ' && uchar(byte) < 0x7f;
        text += isPlain ? QString(QLatin1Char(byte)) : u'%' + CommonProcs::ToHexPadded(uchar(byte), 2);
    }
    return text;
}

/// The attribute holds a character for each byte. The server expects those bytes back as they
/// stand, whatever the charset of the page is.
UrlParts ReadLink(const QString &attribute)
{
    const QByteArray bytes = attribute.toLatin1().replace('\r', "").replace('\n', "").replace('\t', "");
    return CommonProcs::ParseUrl(Escaped(MissionModule::DecodeAttributeText(Escaped(bytes)).toUtf8()));
}

UrlParts BaseOf(TagReader &reader, const UrlParts &page)
{
    while (reader.Next(u"BASE"_s)) {
        const QString base = reader.Attribute(u"HREF"_s).Text;
        if (!base.isEmpty() && base.size() <= LongestAddress)
            return CommonProcs::ParseUrl(CommonProcs::CombineUrl(page, ReadLink(base)));
    }
    return page;
}

/// Empty for a link that stays within its page.
QString ResolveLink(UrlParts link, const UrlParts &base)
{
    link.Fragment.clear();
    if (link.Host.isEmpty()) {
        if (link.Path.isEmpty() && link.Query.isEmpty())
            return {};
        if (SameText(link.Scheme, base.Scheme)) // "http:page.htm"
            link.Scheme.clear();
    }
    return CommonProcs::CombineUrl(base, link);
}
} // namespace

QStringList PageLinks(const QByteArray &page, const QString &pageUrl)
{
    const UrlParts own = CommonProcs::ParseUrl(pageUrl);
    TagReader reader(QString::fromLatin1(page));
    const UrlParts base = BaseOf(reader, own);

    QStringList links;
    for (const auto &[tag, attribute] :
         {std::pair(u"A"_s, u"HREF"_s), {u"FRAME"_s, u"SRC"_s}, {u"AREA"_s, u"HREF"_s}}) {
        for (reader.Rewind(); reader.Next(tag);) {
            const QString written = reader.Attribute(attribute).Text;
            if (written.size() > LongestAddress)
                continue;
            const QString link = ResolveLink(ReadLink(written), base);
            if (link.startsWith("http://"_L1, Qt::CaseInsensitive)
                || link.startsWith(own.Scheme + "://"_L1, Qt::CaseInsensitive))
                links.append(link);
        }
    }
    return links;
}
