#pragma once

#include <QFile>
#include <QStringList>

#include <string>
#include <string_view>
#include <vector>

/// Reads a delimited file row by row, in the format that the schema.ini beside it gives. Fields
/// come as UTF-8, which is what the databases take, and end at 255 characters.
class TextTable {
public:
    static inline const QString SchemaFile = QStringLiteral("schema.ini");
    /// Describes the file in the schema.ini of its folder, by lines "key=value".
    static void BuildSchemaIni(const QString &path, const QStringList &lines);
    static void DeleteSchemaIniSection(const QString &path);
    /// For a file that does not tell its own: UTF-8 if it is valid as such, else ANSI.
    static int GuessCodePage(const QString &path);

    TextTable(const QString &path, int codePage);

    /// Goes to the next row; empty lines are none.
    bool Next();
    int FieldCount() const { return int(m_count); }
    /// By position from 1, valid until the next row. Empty for one that the row lacks.
    std::string_view Field(int position) const;
    std::string_view DecimalSymbol() const { return m_decimalSymbol; }

    /// Two signs of a file that was cut off in this row.
    bool LacksLineEnd() const { return m_lineEnd.empty(); }
    bool LacksClosingQuote() const { return m_lacksClosingQuote; }
    /// The most fields that a row has had so far, the header among them.
    int Width() const { return int(m_fields.size()); }

private:
    bool ReadLine();
    std::string_view ReadQuoted(std::string_view rest, std::string &field);

    QFile m_file;
    int m_codePage;
    std::string m_delimiter;
    std::string m_decimalSymbol;
    QByteArray m_bytes;
    std::string_view m_line;
    std::string_view m_lineEnd;
    std::vector<std::string> m_fields; ///< never shrinks, so that a row allocates nothing
    std::size_t m_count = 0;
    bool m_lacksClosingQuote = false;
};
