#include "download/PageText.h"

#include "core/GlobalModule.h"
#include "platform/HttpXObject.h"
#include "platform/Localisation.h"

using namespace Qt::StringLiterals;

QByteArray ExpandedBody(const HttpResponse &response)
{
    const QString coding = response.Headers.Value(u"Content-Encoding"_s);
    const bool deflated = coding.contains("deflate"_L1, Qt::CaseInsensitive);
    if (response.Body.isEmpty() || (!deflated && !coding.contains("gzip"_L1, Qt::CaseInsensitive)))
        return response.Body;
    // Servers mean either form by "deflate".
    const QByteArray expanded = GlobalModule::InflateBytes(response.Body, false);
    return expanded.isEmpty() && deflated ? GlobalModule::InflateBytes(response.Body, true) : expanded;
}

PageText DecodePage(const QByteArray &bytes, const HttpResponse &response, int codePage)
{
    PageText page;
    page.Charset =
        Localisation::CharsetFromHeaders(u"Content-Type: "_s + response.Headers.Value(u"Content-Type"_s));
    const bool named = !page.Charset.isEmpty();
    if (!named) {
        page.Text = Localisation::BytesToText(bytes);
        page.Charset = Localisation::PageCharset(page.Text);
    }
    page.CodePage = Localisation::SetCharset(page.Charset);
    if (page.CodePage == Localisation::Ansi) {
        page.CodePage = codePage;
        page.Charset = Localisation::CharsetForCodePage(codePage);
    }
    if (named || page.CodePage != Localisation::Ansi)
        page.Text = Localisation::BytesToText(bytes, page.CodePage);
    return page;
}
