#pragma once

#include <QList>
#include <QString>

/// Reads elements of a page and their attributes, with their places. Comments and scripts
/// are passed over.
class TagReader {
public:
    explicit TagReader(const QString &page);

    struct Value {
        QString Text; ///< without quotes
        qsizetype Start = 0;
    };

    void Rewind() { m_next = 0; }
    /// Goes on to the next element of that name; False behind the last one.
    bool Next(const QString &tag);
    /// An attribute of the current element, empty without one. Reading ends at an
    /// attribute that has no value.
    Value Attribute(const QString &name) const;
    int LineOf(qsizetype position) const;

private:
    void BlankCommentsAndScripts();
    qsizetype EndOfElement(qsizetype start) const;

    QString m_page;
    QList<qsizetype> m_lineFeeds;
    qsizetype m_next = 0;
    qsizetype m_attributes = 0; ///< where the current element's attributes begin
    qsizetype m_end = 0;
};
