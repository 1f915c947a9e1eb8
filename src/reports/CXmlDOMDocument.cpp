/*
 * Turns a small XML text into a tree of shared nodes in one pass and answers simple path queries
 * on it. While loading, a list of open elements decides where a new node is attached. A node keeps
 * its tag as source text, and its attributes are read from that text only when first asked for.
 * Queries go down the tree one path step at a time and use those attributes for their tests.
 */
#include "reports/CXmlDOMDocument.h"

#include "platform/RunTimeError.h"
#include "platform/TextFunctions.h"

using namespace Qt::StringLiterals;

namespace {
using Pointer = CXmlDOMNode::Pointer;

// Text() and the release of nested nodes both go one call deeper per level, so this also bounds
// their depth.
constexpr qsizetype DeepestElement = 100;

// Brackets and a closing slash go first, then the name ends at the first space: <item id="3"/>
// gives item, and <item/> does too.
QString TagName(const QString &tag)
{
    QString name = tag;
    if (tag.startsWith("<?"_L1))
        name.remove(u"<?"_s).remove(u"?>"_s);
    else
        name.remove(u'<').remove(u'>');
    if (name.endsWith(u'/'))
        name.chop(1);
    return TextFunctions::Trim(name).section(u' ', 0, 0);
}

// Takes a copy because it strips the text. Line breaks and indentation between tags thus produce
// no nodes.
bool IsBlank(QString text)
{
    text.remove(u'\r').remove(u'\n').remove(u'\t');
    return TextFunctions::Trim(text).isEmpty();
}
} // namespace

// Closing tags are not kept by LoadXML, so <a>x</a> comes back as <a>x.
QString CXmlDOMNode::Text() const
{
    QString text = m_text;
    for (const Pointer &child : ChildNodes)
        text += child->Text();
    return text;
}

// Reads the attributes once and keeps them. NodeName has to be set before the first call, because
// reading starts right behind the name in the tag.
const QMap<QString, CXmlDOMNode::Pointer> &CXmlDOMNode::Attributes() const
{
    if (m_attributesRead)
        return m_attributes;
    m_attributesRead = true;

    QString rest = m_text.mid(m_text.indexOf(NodeName) + NodeName.size());
    // The plain ">" must be tried last: both other endings also end in it, and their slash or
    // question mark would be left behind.
    for (const QLatin1StringView end : {"/>"_L1, "?>"_L1, ">"_L1}) {
        if (rest.endsWith(end)) {
            rest.chop(end.size());
            break;
        }
    }
    // An attribute is taken to end with a quotation mark and a space, so the last one needs this
    // space too.
    rest += u' ';
    for (qsizetype from = 0;;) {
        const qsizetype equals = rest.indexOf("=\""_L1, from);
        const qsizetype end = equals < 0 ? -1 : rest.indexOf("\" "_L1, equals + 2);
        // Searches backwards from the equals sign for the space before the name. In ' id="3" '
        // that space is at 0, the equals sign at 3 and the closing mark at 6, giving name "id" and
        // value "3".
        const qsizetype blank = end < 0 ? -1 : rest.lastIndexOf(u' ', equals);
        if (end < 0 || blank < from)
            return m_attributes;
        const QString name = rest.mid(blank + 1, equals - blank - 1);
        if (m_attributes.contains(name))
            throw RunTimeError(ErrorNumber::DuplicateKey, u"CXmlDOMNode"_s,
                               u"The attribute \"%1\" stands twice."_s.arg(name));
        const auto attribute = std::make_shared<CXmlDOMNode>(ProcessingInstruction, QString());
        attribute->NodeName = name;
        attribute->NodeValue = rest.mid(equals + 2, end - equals - 2);
        m_attributes.insert(name, attribute);
        // Points at the space behind the closing mark, not past it, because the next name is found
        // by that space.
        from = end + 1;
    }
}

// A missing attribute and an empty one look alike here; Attributes() tells them apart.
QString CXmlDOMNode::AttributeValue(const QString &name) const
{
    const Pointer attribute = Attributes().value(name);
    return attribute ? attribute->NodeValue : QString();
}

QList<CXmlDOMNode::Pointer> CXmlDOMNode::SelectStep(const QString &step) const
{
    if (step.startsWith(u'@')) {
        const Pointer attribute = Attributes().value(step.mid(1));
        return attribute ? QList<Pointer>{attribute} : QList<Pointer>();
    }
    QString name = step;
    QString attribute;
    QString value;
    // For item[@id="3"] the test starts at 4 and the equals sign is at 8, so the name is item, the
    // attribute id and the value 3. A test without a quoted value throws.
    if (const qsizetype test = step.indexOf("[@"_L1); test >= 0) {
        const qsizetype equals = step.indexOf("=\""_L1, test);
        if (equals < 0)
            throw RunTimeError(ErrorNumber::InvalidCall, u"CXmlDOMNode"_s,
                               u"Unknown test in \"%1\"."_s.arg(step));
        name = step.left(test);
        attribute = step.mid(test + 2, equals - test - 2);
        value = step.mid(equals + 2, step.indexOf(u'"', equals + 2) - equals - 2);
    }
    QList<Pointer> found;
    for (const Pointer &child : ChildNodes) {
        if (child->NodeName != name || child->NodeType == CharacterData)
            continue;
        // The presence check keeps a test for an empty value from matching elements that lack the
        // attribute.
        if (attribute.isEmpty()
            || (child->Attributes().contains(attribute) && child->AttributeValue(attribute) == value))
            found.append(child);
    }
    return found;
}

QList<CXmlDOMNode::Pointer> CXmlDOMNode::SelectNodes(const QString &path) const
{
    // The path is cut at each slash before tests are read, so a tested value must not contain one.
    // Even an empty path gives one step, so front() exists.
    const QStringList steps = path.split(u'/');
    QList<Pointer> found = SelectStep(steps.front());
    for (const QString &step : steps.mid(1)) {
        QList<Pointer> next;
        for (const Pointer &node : found)
            next += node->SelectStep(step);
        found = next;
    }
    return found;
}

CXmlDOMNode::Pointer CXmlDOMNode::SelectSingleNode(const QString &path) const
{
    const QList<Pointer> found = SelectNodes(path);
    return found.isEmpty() ? nullptr : found.front();
}

void CXmlDOMDocument::LoadXML(const QString &text)
{
    // The elements not yet closed, outermost first. New nodes go into the last of them, or into
    // the document when the list is empty.
    QList<Pointer> open;
    const auto append = [&](int kind, const QString &source) {
        const auto node = std::make_shared<CXmlDOMNode>(kind, source);
        if (kind != CXmlDOMNode::CharacterData)
            node->NodeName = TagName(source);
        (open.isEmpty() ? ChildNodes : open.last()->ChildNodes).append(node);
        return node;
    };
    const auto appendText = [&](const QString &source) {
        if (!IsBlank(source))
            append(CXmlDOMNode::CharacterData, source);
    };

    qsizetype position = 0;
    while (true) {
        const qsizetype begin = text.indexOf(u'<', position);
        const qsizetype end = begin < 0 ? -1 : text.indexOf(u'>', begin);
        if (end < 0)
            break;
        appendText(text.mid(position, begin - position));
        const QString tag = text.mid(begin, end - begin + 1);
        if (tag.startsWith("</"_L1)) {
            // Closes the innermost element without comparing names; a closing tag with nothing
            // open is ignored.
            if (!open.isEmpty())
                open.removeLast();
        } else if (tag.startsWith("<?"_L1) && tag.endsWith("?>"_L1)) {
            append(CXmlDOMNode::ProcessingInstruction, tag);
        } else if (tag.endsWith("/>"_L1)) {
            // Not added to the open list, since no closing tag will follow to remove it.
            append(CXmlDOMNode::Element, tag);
        } else if (open.size() < DeepestElement) {
            open.append(append(CXmlDOMNode::Element, tag));
        } else {
            // Drops what was read so far, so the caller gets an empty document instead of half a
            // tree.
            ChildNodes.clear();
            return;
        }
        position = end + 1;
    }
    appendText(text.mid(position));
}

CXmlDOMNode::Pointer CXmlDOMDocument::DocumentElement() const
{
    for (const Pointer &node : ChildNodes) {
        if (node->NodeType == CXmlDOMNode::Element)
            return node;
    }
    return nullptr;
}
