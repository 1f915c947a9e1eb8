#pragma once

#include "core/Containers.h"
#include "platform/EventPause.h"
#include "platform/SaveFile.h"
#include "reports/CReportsCommonInfo.h"
#include "reports/CReportsTemplateDOM.h"
#include "reports/ReportContext.h"

#include <optional>

/// Writes one HTML report from its template. A report says which keywords, conditions and
/// lists it answers; whatever it leaves open, the keywords common to all reports answer.
/// One object writes one report.
class ReportWriter {
public:
    virtual ~ReportWriter() = default;
    Q_DISABLE_COPY_MOVE(ReportWriter)

    QString FileName; ///< full path of the report
    QString TemplateTheme; ///< as a mission keeps it
    std::shared_ptr<CReportsCommonInfo> CommonInfo;

    /// False, after a line in the error log and the status bar, when the report could not be
    /// written; an older one stays then. Lets events run meanwhile.
    bool Create();
    /// Ends the report at the next piece of its template; the older one stays.
    void Cancel() { m_cancelled = true; }

protected:
    using Node = CReportsTemplateDOMNode;
    using As = ReportContext::As;

    ReportWriter(int templateKind, const QString &reportName)
        : m_templateKind(templateKind)
        , m_reportName(reportName)
    {
    }

    // What a report answers. Names come in upper case; an empty answer hands them on.

    /// Runs before the template is loaded.
    virtual void Prepare() { }
    /// Around what the template gives.
    virtual void WriteBeginning(const QString & /*templateChoice*/) { }
    virtual void WriteEnd(const QString & /*templateChoice*/) { }
    /// What a reader must know first, whatever the template is: it follows the report's header.
    virtual QString Notice() const { return {}; }
    /// The value of a keyword, as HTML.
    virtual std::optional<QString> ReplaceValue(const Node & /*node*/) { return {}; }
    virtual std::optional<bool> Condition(const Node & /*node*/) { return {}; }
    /// Whether a list has rows.
    virtual std::optional<bool> ListExists(const QString & /*name*/) { return {}; }
    /// Writes a list row by row with WriteRow. False for a name that is no list here.
    virtual bool WriteList(const Node & /*node*/) { return false; }
    /// What stands for an alternating keyword: its odd and even value in turn, by the row.
    virtual QString AlternateValue(const Node &node);
    virtual bool HasLinkClasses() const { return true; }

    // What a report's answers use

    /// Writes the list's template once, with this row's values.
    void WriteRow(const Node &list, ReportContext &row);
    /// The innermost row that is being written; an empty one outside all lists.
    const ReportContext &Row() const;
    /// The same row, to add values for what follows; null outside all lists.
    ReportContext *RowToExtend() const { return m_rows.Peek(); }
    void Write(const QString &html);
    bool IsCancelled() const { return m_cancelled || m_writeFailed; }
    QString ReportName() const { return m_reportName; }

private:
    void ProcessNodes(const std::vector<std::unique_ptr<Node>> &nodes);
    void WriteNode(const Node &node);
    void ProcessNode(const Node &node);
    void ProcessIfNode(const Node &node);
    void ProcessExistsNode(const Node &node);
    /// Empty for a keyword that nobody knows.
    std::optional<QString> KeywordValue(const Node &node);
    void WriteReport();
    void WriteWithNotice(const std::vector<std::unique_ptr<Node>> &nodes);
    void Flush();

    int m_templateKind;
    QString m_reportName;
    CStack<ReportContext *> m_rows;
    std::unique_ptr<SaveFile> m_file;
    QString m_pending; ///< not in the file yet
    EventPause m_pause;
    bool m_cancelled = false;
    bool m_writeFailed = false;
};
