#include "download/PageText.h"

#include "core/GlobalModule.h"
#include "platform/HttpXObject.h"
#include "platform/Localisation.h"

#include <algorithm>

using namespace Qt::StringLiterals;

QByteArray ExpandedBody(const HttpResponse &response)
{
    const QString coding = response.Headers.Value(u"Content-Encoding"_s);
    const bool deflated = coding.contains("deflate"_L1, Qt::CaseInsensitive);
    if (response.Body.isEmpty() || (!deflated && !coding.contains("gzip"_L1, Qt::CaseInsensitive)))
        return response.Body;
    // Servers mean either form by "deflate".
    const QByteArray expanded = GlobalModule::InflateBytes(response.Body, false, LargestPage);
    return expanded.isEmpty() && deflated ? GlobalModule::InflateBytes(response.Body, true, LargestPage)
                                          : expanded;
}

PageText DecodePage(const QByteArray &bytes, const HttpResponse &response, int codePage)
{
    PageText page;
    constexpr QByteArrayView mark("\xEF\xBB\xBF"); // the text does without it
    page.Bytes = bytes.startsWith(mark) ? bytes.sliced(mark.size()) : bytes;
    page.Charset =
        Localisation::CharsetFromHeaders(u"Content-Type: "_s + response.Headers.Value(u"Content-Type"_s));
    if (page.Charset.isEmpty()) {
        constexpr qsizetype headSize = 32 * 1024;
        page.Charset = Localisation::PageCharset(
            QString::fromLatin1(QByteArrayView(bytes).first(std::min(headSize, bytes.size()))));
    }
    page.CodePage = Localisation::SetCharset(page.Charset);
    if (page.CodePage == Localisation::Ansi) {
        page.CodePage = codePage;
        page.Charset = Localisation::CharsetForCodePage(codePage);
    }
    page.Text = Localisation::BytesToText(bytes, page.CodePage);
    return page;
}
