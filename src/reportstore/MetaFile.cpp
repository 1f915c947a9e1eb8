/*
 * Decodes the same bytes twice: with the ANSI code page to find the name of the character set,
 * then with that set for the lines that stay.
 */
#include "reportstore/MetaFile.h"

#include "platform/Localisation.h"
#include "platform/TextFunctions.h"
#include "reportstore/FileFunctions.h"

using namespace Qt::StringLiterals;

MetaFile::MetaFile(const QString &path)
{
    const QByteArray bytes = FileFunctions::GetFile(path);
    Decode(bytes, Localisation::Ansi);
    Decode(bytes, Localisation::SetCharset(Value(u"CharacterSet")));
}

QStringList MetaFile::Values(QStringView key) const
{
    for (const QString &line : m_lines) {
        if (TextFunctions::SameText(line.section(u',', 0, 0).remove(u'"').trimmed(), key))
            return FileFunctions::getCsvFieldsArray(line).mid(1);
    }
    return {};
}

void MetaFile::Decode(const QByteArray &bytes, int codePage)
{
    m_lines = Localisation::BytesToText(bytes, codePage).replace(u"\r\n"_s, u"\n"_s).split(u'\n');
    // A line break at the end leaves an empty last piece, which is dropped: "a\nb\n" and "a\nb"
    // both give two lines, but the second sets the flag.
    m_lacksLineEnd = !m_lines.last().isEmpty();
    if (!m_lacksLineEnd)
        m_lines.removeLast();
}
