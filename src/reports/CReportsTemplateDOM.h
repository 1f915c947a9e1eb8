#pragma once

#include <QString>

#include <memory>
#include <vector>

/// A piece of a parsed report template: text, or a directive with what it encloses.
class CReportsTemplateDOMNode {
public:
    enum Kind {
        Comment = 0,
        Repeat = 1,
        Replace = 2,
        Alternate = 3,
        Literal = 4,
        If = 5,
        Exists = 6,
    };

    CReportsTemplateDOMNode(int nodeType, const QString &text)
        : NodeType(nodeType)
        , m_text(text)
    {
    }

    int NodeType;
    QString DateFormat;
    QString LinkClass;
    QString TestValue;
    QString OddValue;
    QString EvenValue;
    std::vector<std::unique_ptr<CReportsTemplateDOMNode>> ChildNodes;

    /// The keyword, list or condition, in upper case.
    QString Name() const { return m_name; }
    void SetName(const QString &name);
    /// The piece as it stood in the template, with its children and its end.
    QString Text() const;
    /// TestValue as a truth value; any other text is an error.
    bool TestsForTrue() const;

private:
    QString m_name;
    QString m_text;
};

/// A report template: HTML in which comments such as <!--TemplateReplace name='Keyword'-->
/// stand for what a report writer fills in.
class CReportsTemplateDOMDocument {
public:
    /// Throws RunTimeError for a template that cannot be used.
    void LoadTemplate(const QString &text);

    std::vector<std::unique_ptr<CReportsTemplateDOMNode>> ChildNodes;
};
