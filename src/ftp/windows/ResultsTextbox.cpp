#include "ftp/windows/ResultsTextbox.h"

#include <QPlainTextEdit>
#include <QTextBlock>

namespace {
constexpr int MaximumLength = 64000;

/// How many of its first characters are too many. A line end counts twice, as in the stored log.
int Excess(const QTextDocument &log)
{
    int excess = log.characterCount() + log.blockCount() - 2 - MaximumLength;
    for (QTextBlock line = log.begin(); line.position() + line.length() < excess; line = line.next())
        --excess;
    return excess;
}
} // namespace

ResultsTextbox::ResultsTextbox(QPlainTextEdit *box)
    : FtpLog(box)
    , m_box(box)
{
}

void ResultsTextbox::AddLine(const QString &text)
{
    if (m_box->document()->lastBlock().text() == text)
        return;
    if (const int excess = Excess(*m_box->document()); excess > 0) {
        QTextCursor oldest(m_box->document());
        oldest.setPosition(excess, QTextCursor::KeepAnchor);
        oldest.removeSelectedText();
    }
    m_box->appendPlainText(text);
    m_box->moveCursor(QTextCursor::End);
    m_box->moveCursor(QTextCursor::StartOfBlock);
}

void ResultsTextbox::ShowProgress(const QString &text)
{
    QTextCursor last(m_box->document()->lastBlock());
    if (!m_progress.isEmpty() && last.block().text() == m_progress) {
        last.movePosition(QTextCursor::EndOfBlock, QTextCursor::KeepAnchor);
        last.insertText(text);
    } else {
        AddLine(text);
    }
    m_progress = text;
}
