#include "reports/CReportsTemplateDOM.h"

#include "core/modHTMLCharEncoding.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/Localisation.h"
#include "platform/RunTimeError.h"
#include "platform/TextFunctions.h"

using namespace Qt::StringLiterals;
using TextFunctions::SameText;

namespace {
using Node = CReportsTemplateDOMNode;
using NodePointer = std::unique_ptr<Node>;

constexpr std::size_t DeepestBlock = 100;

bool ReadBoolean(const QString &text)
{
    if (SameText(text, u"True"))
        return true;
    if (SameText(text, u"False"))
        return false;
    if (TextFunctions::IsNumeric(text))
        return TextFunctions::Val(text) != 0;
    throw RunTimeError(ErrorNumber::TypeMismatch, u"CReportsTemplateDOMNode"_s, u"Type mismatch"_s);
}

/// The first quoted text behind the attribute's name; either quote ends it.
QString Attribute(const QString &directive, QLatin1StringView name)
{
    const auto isQuote = [](QChar c) { return c == u'\'' || c == u'"'; };
    const qsizetype at = directive.indexOf(name, 0, Qt::CaseInsensitive);
    if (at < 0)
        return {};
    const auto begin = std::find_if(directive.begin() + at + name.size(), directive.end(), isQuote);
    if (begin == directive.end())
        return {};
    const auto end = std::find_if(begin + 1, directive.end(), isQuote);
    return end == directive.end() ? QString() : QString(begin + 1, end - begin - 1);
}

/// Text and comments in turn. A directive takes the line end behind it along, so that it
/// leaves no empty line; a value that is filled in keeps its own.
std::vector<NodePointer> Tokens(const QString &text)
{
    std::vector<NodePointer> tokens;
    qsizetype position = 0;
    while (true) {
        const qsizetype begin = text.indexOf("<!--"_L1, position);
        const qsizetype close = begin < 0 ? -1 : text.indexOf("-->"_L1, begin + 4);
        if (close < 0)
            break;
        qsizetype end = close + 3;
        const QStringView comment = QStringView(text).mid(begin, end - begin);
        if (!comment.startsWith("<!--TemplateReplace"_L1) && QStringView(text).mid(end, 2) == "\r\n"_L1)
            end += 2;
        if (begin > position)
            tokens.push_back(std::make_unique<Node>(Node::Literal, text.mid(position, begin - position)));
        tokens.push_back(std::make_unique<Node>(Node::Comment, text.mid(begin, end - begin)));
        position = end;
    }
    tokens.push_back(std::make_unique<Node>(Node::Literal, text.mid(position)));
    return tokens;
}

QString WrittenText(const QString &directive)
{
    QString text = Attribute(directive, "text="_L1);
    if (ReadBoolean(Attribute(directive, "decode="_L1)))
        text = modHTMLCharEncoding::DecodeHtmlEntities(CommonProcs::UrlDecode(text, Localisation::Utf8));
    return directive.endsWith("\r\n"_L1) ? text + "\r\n"_L1 : text;
}

/// Builds the tree from the tokens.
class Builder {
public:
    explicit Builder(std::vector<NodePointer> &top)
        : m_top(top)
    {
    }

    void Add(NodePointer token);

private:
    void Append(NodePointer node)
    {
        (m_open.empty() ? m_top : m_open.back()->ChildNodes).push_back(std::move(node));
    }
    void Open(NodePointer node)
    {
        if (m_open.size() == DeepestBlock)
            throw RunTimeError(ErrorNumber::InvalidCall, u"CReportsTemplateDOMDocument"_s,
                               u"The template's blocks are nested too deeply."_s);
        Node *opened = node.get();
        Append(std::move(node));
        m_open.push_back(opened);
    }
    void Close(int kind, NodePointer token);
    void Else(NodePointer token);

    std::vector<NodePointer> &m_top;
    std::vector<Node *> m_open;
};

void Builder::Close(int kind, NodePointer token)
{
    if (m_open.empty())
        return;
    if (m_open.back()->NodeType == kind)
        m_open.pop_back();
    else
        m_top.push_back(std::move(token));
}

void Builder::Else(NodePointer token)
{
    if (m_open.empty())
        throw RunTimeError(ErrorNumber::InvalidCall, u"CReportsTemplateDOMDocument"_s,
                           u"TemplateElse stands outside every block."_s);
    const Node &block = *m_open.back();
    const bool isTrue = SameText(block.TestValue, u"True");
    if (block.NodeType == Node::Repeat) {
        m_top.push_back(std::move(token));
        return;
    }
    m_open.pop_back();
    if (!isTrue && !SameText(block.TestValue, u"False")) {
        m_top.push_back(std::move(token));
        return;
    }
    const QString opener = block.NodeType == Node::If
        ? u"\r\n<!--TemplateBeginIf condition=\"%1\" value=\"%2\"-->\r\n"_s
        : u"\r\n<!--TemplateBeginExists condition=\"%1\" exists=\"%2\"-->\r\n"_s;
    const QString value = TextFunctions::BooleanText(!isTrue);
    auto other = std::make_unique<Node>(block.NodeType, opener.arg(block.Name(), value));
    other->SetName(block.Name());
    other->TestValue = value;
    Open(std::move(other));
}

void Builder::Add(NodePointer token)
{
    if (token->NodeType == Node::Literal)
        return Append(std::move(token));

    const QString comment = token->Text();
    const QString directive = TextFunctions::Trim(comment.mid(4));
    const auto is = [&](QLatin1StringView keyword) { return directive.startsWith(keyword); };
    const auto become = [&](Node::Kind kind, QLatin1StringView nameAttribute) {
        const QString name = Attribute(comment, nameAttribute);
        if (name.isEmpty())
            return false;
        token->NodeType = kind;
        token->SetName(name);
        return true;
    };

    if (is("TemplateReplaceAlternate"_L1)) {
        if (become(Node::Alternate, "name="_L1)) {
            token->OddValue = Attribute(comment, "oddvalue="_L1);
            token->EvenValue = Attribute(comment, "evenvalue="_L1);
        }
    } else if (is("TemplateReplace"_L1)) {
        if (become(Node::Replace, "name="_L1)) {
            token->DateFormat = Attribute(comment, "dateformat="_L1);
            token->LinkClass = Attribute(comment, "linkclass="_L1);
        }
    } else if (is("TemplateWrite"_L1)) {
        token = std::make_unique<Node>(Node::Literal, WrittenText(comment));
    } else if (is("TemplateBeginRepeat"_L1)) {
        if (become(Node::Repeat, "name="_L1))
            return Open(std::move(token));
    } else if (is("TemplateEndRepeat"_L1)) {
        return Close(Node::Repeat, std::move(token));
    } else if (is("TemplateBeginIf"_L1)) {
        if (become(Node::If, "condition="_L1)) {
            token->TestValue = Attribute(comment, "value="_L1);
            return Open(std::move(token));
        }
    } else if (is("TemplateEndIf"_L1)) {
        return Close(Node::If, std::move(token));
    } else if (is("TemplateElse"_L1)) {
        return Else(std::move(token));
    } else if (is("TemplateBeginExists"_L1)) {
        if (become(Node::Exists, "condition="_L1)) {
            token->TestValue = Attribute(comment, "exists="_L1);
            if (token->TestValue.isEmpty())
                token->TestValue = Attribute(comment, "value="_L1);
            return Open(std::move(token));
        }
    } else if (is("TemplateEndExists"_L1)) {
        return Close(Node::Exists, std::move(token));
    }
    Append(std::move(token));
}
} // namespace

void CReportsTemplateDOMNode::SetName(const QString &name)
{
    m_name = CommonModule::UpperCaseText(name);
}

QString CReportsTemplateDOMNode::Text() const
{
    if (ChildNodes.empty())
        return m_text;
    QString text = m_text;
    for (const NodePointer &child : ChildNodes)
        text += child->Text();
    switch (NodeType) {
    case Repeat:
        return text + "<!--TemplateEndRepeat-->"_L1;
    case If:
        return text + "<!--TemplateEndIf-->"_L1;
    case Exists:
        return text + "<!--TemplateEndExists-->"_L1;
    default:
        return text;
    }
}

bool CReportsTemplateDOMNode::TestsForTrue() const
{
    return ReadBoolean(TestValue);
}

void CReportsTemplateDOMDocument::LoadTemplate(const QString &text)
{
    Builder builder(ChildNodes);
    for (NodePointer &token : Tokens(text))
        builder.Add(std::move(token));
}
