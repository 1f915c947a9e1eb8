#pragma once

#include <QList>
#include <QString>

#include <optional>

/// Reads the forms of a page.
namespace FormReader {

struct Field {
    enum Kind { Input, Select, TextArea };

    Kind What = Input;
    QString Tag; ///< from behind its name through ">"
    QString FirstOption; ///< of a Select: the tag of its first option

    QString Name() const;
    QString Value() const; ///< as the page means it, without character references
    QString Type() const; ///< in upper case
    bool Holds(QLatin1StringView upperCaseWord) const;
};

struct Form {
    QString Tag;
    QList<Field> Fields; ///< those with a name

    QString Action() const;
    bool IsPost() const;
};

enum Target { Required, Optional };
/// The first form that holds the marker and, where required, names a target.
std::optional<Form> Find(const QString &page, const QString &marker, Qt::CaseSensitivity cs,
                         Target target = Required);

/// Encodes a name or value as a browser does when it sends a form.
QString Encode(const QString &text, int codePage);
/// The request template.
QString Template(const QString &address, const QStringList &pairs);
} // namespace FormReader
