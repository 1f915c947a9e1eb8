/*
 * Reads delimited text while holding one line of the file at a time. The constructor takes the
 * format from schema.ini, so BuildSchemaIni has to run before it, and passes over the byte order
 * mark and the header row. Next then gets a line from ReadLine, which turns it into UTF-8, and
 * splits it into m_fields; ReadQuoted fetches further lines when a quoted field goes on. m_line is
 * a view into m_bytes, so each ReadLine ends the life of earlier views.
 */
#include "reportstore/TextTable.h"

#include "platform/CommonProcs.h"
#include "platform/Localisation.h"
#include "platform/Profile.h"
#include "reportstore/Failures.h"
#include "reportstore/FileFunctions.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {
constexpr std::size_t LongestText = 255;
// A UTF-8 character has at most 4 bytes, so these 1020 bytes hold 255 characters of any kind.
constexpr std::size_t MostBytesOfAText = 4 * LongestText;
constexpr std::string_view ByteOrderMark = "\xEF\xBB\xBF";

QString SchemaPath(const QString &path)
{
    return CommonProcs::PathJoin(CommonProcs::GetFolder(path), TextTable::SchemaFile);
}

/// The name as a settings file can hold it.
QString SectionOf(const QString &path)
{
    // Runs of white space become one space, so "a  b.csv" is found under "a b.csv". Writing,
    // deleting and reading all use this form.
    return CommonProcs::GetFileName(path).simplified();
}

bool IsAscii(const QByteArray &bytes)
{
    uchar bits = 0;
    for (const char byte : bytes)
        bits |= uchar(byte);
    return bits < 0x80;
}

// Cuts after 255 characters, not bytes. Bytes of the form 10xxxxxx continue a character and are
// not counted, so the cut falls just before the first byte of character 256.
void Shorten(std::string &text)
{
    std::size_t characters = 0;
    const auto beginsOneTooMany = [&](char byte) {
        return (byte & 0xC0) != 0x80 && ++characters > LongestText;
    };
    if (text.size() > LongestText)
        text.erase(std::ranges::find_if(text, beginsOneTooMany), text.end());
}
} // namespace

void TextTable::BuildSchemaIni(const QString &path, const QStringList &lines)
{
    Profile::Change(SchemaPath(path), [&](Profile &schema) {
        // Without this, keys of an earlier description that the new lines lack would stay in
        // force.
        schema.RemoveSection(SectionOf(path));
        // Splits at the first "=" only: "A=b=c" sets A to "b=c".
        for (const QString &line : lines)
            schema.Set(SectionOf(path), line.section(u'=', 0, 0), line.section(u'=', 1));
    });
}

void TextTable::DeleteSchemaIniSection(const QString &path)
{
    CommonProcs::WriteProfileString(SchemaPath(path), SectionOf(path), std::nullopt, std::nullopt);
}

int TextTable::GuessCodePage(const QString &path)
{
    QFile file(path);
    FileFunctions::OpenToRead(file);
    // Splitting at line feeds cuts no UTF-8 character in two, as that byte never occurs inside
    // one.
    for (QByteArray line; !(line = file.readLine()).isEmpty();) {
        if (!QUtf8StringView(line).isValidUtf8())
            return Localisation::Ansi;
    }
    return Localisation::Utf8;
}

TextTable::TextTable(const QString &path, int codePage)
    : m_file(path)
    , m_codePage(codePage)
{
    const Profile schema(SchemaPath(path));
    const auto setting = [&](const QString &key, const QString &defaultText) {
        return schema.Get(SectionOf(path), key, defaultText);
    };
    // From "Delimited(;)" the part after the parenthesis is ";)", and its first character is the
    // delimiter.
    m_delimiter = setting(u"Format"_s, u"Delimited(,)"_s).section(u'(', 1).left(1).toStdString();
    m_decimalSymbol = setting(u"DecimalSymbol"_s, u"."_s).toStdString();

    FileFunctions::OpenToRead(m_file);
    // Peeking consumes nothing when there is no mark. A mark left in place would become part of
    // the first field and hide its opening quote.
    if (m_file.peek(ByteOrderMark.size()) == ByteOrderMark.data())
        m_file.skip(ByteOrderMark.size());
    if (CommonProcs::TextToBoolean(setting(u"ColNameHeader"_s, {})))
        Next();
}

bool TextTable::Next()
{
    do {
        if (!ReadLine())
            return false;
    } while (m_line.empty());

    m_count = 0;
    for (std::string_view rest = m_line;;) {
        std::string &field = m_count < m_fields.size() ? m_fields[m_count] : m_fields.emplace_back();
        ++m_count;
        field.clear();
        if (rest.starts_with('"'))
            rest = ReadQuoted(rest.substr(1), field);
        // Text between a closing quote and the delimiter still joins the field: "ab"c gives abc.
        const std::size_t end = rest.find(m_delimiter);
        field += rest.substr(0, end);
        Shorten(field);
        if (end == rest.npos)
            return true;
        rest.remove_prefix(end + m_delimiter.size());
    }
}

std::string_view TextTable::Field(int position) const
{
    // m_fields may be longer than this row and hold texts of earlier ones, so the bound is
    // FieldCount.
    return position >= 1 && position <= FieldCount() ? m_fields[position - 1] : std::string_view();
}

bool TextTable::ReadLine()
{
    m_bytes = m_file.readLine();
    if (m_bytes.isEmpty()) {
        // An empty read means the end or a failure; only the former leaves the file at its end.
        if (!m_file.atEnd())
            Failures::Raise(ErrorNumber::DeviceError,
                            u"Cannot read %1: %2"_s.arg(m_file.fileName(), m_file.errorString()));
        return false;
    }
    if (!IsAscii(m_bytes))
        m_bytes = Localisation::BytesToText(m_bytes, m_codePage).toUtf8();
    m_line = {m_bytes.constData(), std::size_t(m_bytes.size())};
    m_lineEnd = m_line.ends_with("\r\n") ? "\r\n" : m_line.ends_with('\n') ? "\n" : "";
    m_line.remove_suffix(m_lineEnd.size());
    return true;
}

/// Reads up to the closing quote, which may stand in a later line, and answers what follows it.
std::string_view TextTable::ReadQuoted(std::string_view rest, std::string &field)
{
    for (;;) {
        const std::size_t quote = rest.find('"');
        field += rest.substr(0, quote);
        if (quote == rest.npos) {
            field += m_lineEnd;
            // A quote that is never closed would otherwise gather the rest of the file. Shorten
            // makes the exact cut later.
            field.resize(std::min(field.size(), MostBytesOfAText));
            m_lacksClosingQuote = !ReadLine();
            if (m_lacksClosingQuote)
                return {};
            rest = m_line;
            continue;
        }
        // A doubled quote stands for one: "a""b" gives a"b.
        rest.remove_prefix(quote + 1);
        if (!rest.starts_with('"'))
            return rest;
        field += '"';
        rest.remove_prefix(1);
    }
}
