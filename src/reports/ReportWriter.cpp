#include "reports/ReportWriter.h"

#include "core/GlobalModule.h"
#include "platform/CommonProcs.h"
#include "platform/FailSafe.h"
#include "platform/RunTimeError.h"
#include "reports/CReportsTemplateMgr.h"
#include "reports/ReportThemes.h"

#include <QRegularExpression>
#include <QScopeGuard>

using namespace Qt::StringLiterals;

namespace {
constexpr qsizetype PieceSize = 1 << 16; ///< characters that go to the file at once
} // namespace

bool ReportWriter::Create()
{
    const FailSafe::Procedure procedure(m_reportName, u"Create"_s);
    try {
        WriteReport();
        return true;
    } catch (const std::exception &error) {
        FailSafe::ReportError(error);
        GlobalModule::SetStatus(
            u"The report \"%1\" could not be written."_s.arg(CommonProcs::GetFileName(FileName)));
        return false;
    }
}

void ReportWriter::WriteReport()
{
    Prepare();

    const QString source = ReportThemes::ReportTemplate(TemplateTheme, m_templateKind);
    const auto document = source.isEmpty() ? nullptr : CReportsTemplateMgr::LoadTemplate(source);
    if (!document)
        throw RunTimeError(ErrorNumber::ObjectNotSet, m_reportName, u"The template cannot be used."_s);

    // The new report takes the old one's place only when it is complete.
    const QString path = CommonProcs::NormalizePath(FileName);
    CommonProcs::CreateFolderPath(path, true);
    m_file = std::make_unique<SaveFile>(path);
    const auto close = qScopeGuard([this] { m_file.reset(); });
    if (m_file->open(QIODevice::WriteOnly)) {
        CommonProcs::ProcessMessages(); // the user may want no further report
        WriteBeginning(source);
        WriteWithNotice(document->ChildNodes);
        WriteEnd(source);
        Flush();
    }
    if (m_cancelled)
        return;
    if (m_writeFailed || !m_file->CommitBesideEvents())
        throw RunTimeError(ErrorNumber::PathFileAccess, m_reportName, path + u": "_s + m_file->errorString());
}

void ReportWriter::WriteWithNotice(const std::vector<std::unique_ptr<Node>> &nodes)
{
    static const QRegularExpression headerEnd(u"<!-- ?END REPORT HEADER ?-->\\s*"_s);
    static const QRegularExpression body(u"<body[^>]*>"_s, QRegularExpression::CaseInsensitiveOption);
    const auto firstWith = [&](const QRegularExpression &place) {
        return std::ranges::find_if(nodes, [&](const std::unique_ptr<Node> &node) {
            return node->ChildNodes.empty() && node->Text().contains(place);
        });
    };
    // A template of the user's own may have neither.
    const QRegularExpression &place = firstWith(headerEnd) != nodes.end() ? headerEnd : body;
    const auto holder = firstWith(place);
    if (holder == nodes.end())
        Write(Notice());
    for (auto node = nodes.begin(); node != nodes.end(); ++node) {
        if (node == holder) {
            QString text = (*node)->Text();
            Write(text.insert(place.match(text).capturedEnd(), Notice()));
        } else {
            WriteNode(**node);
        }
    }
}

void ReportWriter::ProcessNodes(const std::vector<std::unique_ptr<Node>> &nodes)
{
    for (const auto &node : nodes)
        WriteNode(*node);
}

void ReportWriter::WriteNode(const Node &node)
{
    if (IsCancelled())
        return;
    m_pause.Check();
    if (node.NodeType == Node::Comment || node.NodeType == Node::Literal) {
        Write(node.Text());
        return;
    }
    try {
        ProcessNode(node);
    } catch (const RunTimeError &error) {
        QString description = error.Description;
        description.remove(u'<').remove(u'>');
        Write(u"<!--Error: "_s + description + u" ("_s + QString::number(error.Number) + u")-->"_s
              + node.Text());
    }
}

void ReportWriter::ProcessNode(const Node &node)
{
    switch (node.NodeType) {
    case Node::Repeat:
        if (!WriteList(node))
            Write(node.Text());
        break;
    case Node::Replace: {
        QString value = KeywordValue(node).value_or(node.Text());
        if (HasLinkClasses())
            CReportsCommonInfo::SpecifyLinkClass(node, value);
        Write(value);
        break;
    }
    case Node::Alternate:
        Write(AlternateValue(node));
        break;
    case Node::If:
        ProcessIfNode(node);
        break;
    case Node::Exists:
        ProcessExistsNode(node);
        break;
    }
}

std::optional<QString> ReportWriter::KeywordValue(const Node &node)
{
    if (std::optional<QString> value = ReplaceValue(node))
        return value;
    if (const QString name = node.Name(); Row().Exists(name))
        return Row().Html(name);
    QString value;
    if (CommonInfo && CommonInfo->ProcessReplaceNode(node, value))
        return value;
    return {};
}

QString ReportWriter::AlternateValue(const Node &node)
{
    if (node.Name() != "ITEMVALUE"_L1)
        return {};
    return Row().ItemOrDefault("ItemValue"_L1, 0).toInt() % 2 != 0 ? node.OddValue : node.EvenValue;
}

void ReportWriter::ProcessIfNode(const Node &node)
{
    if (const std::optional<bool> value = Condition(node)) {
        if (*value == node.TestsForTrue())
            ProcessNodes(node.ChildNodes);
        return;
    }
    const auto decision = CommonInfo ? CommonInfo->ProcessIfNode(node) : CReportsCommonInfo::Decision();
    if (!decision.Process || node.ChildNodes.empty())
        return;
    // A template of the user's own can hold the markers already.
    if (node.ChildNodes.front()->Text() != decision.BeginMarker)
        Write(decision.BeginMarker);
    ProcessNodes(node.ChildNodes);
    if (node.ChildNodes.back()->Text() != decision.EndMarker)
        Write(decision.EndMarker);
}

void ReportWriter::ProcessExistsNode(const Node &node)
{
    std::optional<bool> exists = ListExists(node.Name());
    if (!exists) {
        try {
            exists = !KeywordValue(node).value_or(QString()).isEmpty();
        } catch (const RunTimeError &) {
            exists = false;
        }
    }
    if (*exists == node.TestsForTrue())
        ProcessNodes(node.ChildNodes);
}

void ReportWriter::WriteRow(const Node &list, ReportContext &row)
{
    if (IsCancelled())
        return;
    m_rows.Push(&row);
    const auto pop = qScopeGuard([this] { m_rows.Pop(); });
    ProcessNodes(list.ChildNodes);
}

const ReportContext &ReportWriter::Row() const
{
    static const ReportContext none;
    const ReportContext *row = m_rows.Peek();
    return row ? *row : none;
}

void ReportWriter::Write(const QString &html)
{
    m_pending += html;
    if (m_pending.size() > PieceSize)
        Flush();
}

void ReportWriter::Flush()
{
    const QByteArray bytes = m_pending.toUtf8();
    m_pending.truncate(0);
    if (!m_writeFailed && m_file->write(bytes) != bytes.size())
        m_writeFailed = true;
}
