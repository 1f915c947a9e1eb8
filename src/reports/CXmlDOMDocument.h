#pragma once

#include <QList>
#include <QMap>
#include <QString>

#include <memory>

/// A piece of a small XML text.
class CXmlDOMNode {
public:
    enum Kind { ProcessingInstruction = 0, Element = 1, CharacterData = 3 };
    using Pointer = std::shared_ptr<CXmlDOMNode>;

    CXmlDOMNode(int nodeType, const QString &text)
        : NodeType(nodeType)
        , m_text(text)
    {
    }

    int NodeType;
    QString NodeName;
    QString NodeValue; ///< of an attribute
    QList<Pointer> ChildNodes;

    /// The node's own source followed by that of its children.
    QString Text() const;
    /// Values as they stand in the source; only attributes in double quotes count.
    const QMap<QString, Pointer> &Attributes() const;
    QString AttributeValue(const QString &name) const;

    /// Paths: element names separated by "/", each with one test such as [@id="3"] at
    /// most, and "@name" at the end for an attribute.
    QList<Pointer> SelectNodes(const QString &path) const;
    Pointer SelectSingleNode(const QString &path) const; ///< null when there is none

private:
    QList<Pointer> SelectStep(const QString &step) const;

    QString m_text;
    mutable QMap<QString, Pointer> m_attributes;
    mutable bool m_attributesRead = false;
};

/// A reader for small XML texts without comments or character data sections.
class CXmlDOMDocument {
public:
    /// Nothing for a text whose elements are nested deeper than any of ours.
    void LoadXML(const QString &text);
    CXmlDOMNode::Pointer DocumentElement() const; ///< null when there is none

    QList<CXmlDOMNode::Pointer> ChildNodes;
};
