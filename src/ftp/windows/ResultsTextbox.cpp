#include "ftp/windows/ResultsTextbox.h"

#include "controls/TextBox.h"

#include <QTextBlock>

namespace {
constexpr int MaximumLength = 64000;
} // namespace

ResultsTextbox::ResultsTextbox(TextBox *box)
    : FtpLog(box)
    , m_box(box)
{
}

void ResultsTextbox::AddLine(const QString &text)
{
    if (m_box->document()->lastBlock().text() == text)
        return;
    if (m_box->Text().size() > MaximumLength)
        m_box->SetText(m_box->Text().right(MaximumLength));
    if (m_box->document()->isEmpty())
        m_box->SetText(text);
    else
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
