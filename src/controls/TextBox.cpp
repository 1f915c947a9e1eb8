/*
 * Edits several lines of text in Qt's document, which has one character for a line end, while
 * callers see CR LF. Each textChanged rebuilds m_text in the callers' form; Text returns it, and
 * positions from callers are translated through it.
 */
#include "controls/TextBox.h"

#include <QMimeData>
#include <QTextBlock>

using namespace Qt::StringLiterals;

namespace {
QString WithPlainLineEnds(const QString &text)
{
    // Pairs go first: replacing each CR at once would make two line ends of one CR LF.
    return QString(text).replace("\r\n"_L1, "\n"_L1).replace(u'\r', u'\n');
}

/// Qt's plain text would also make a blank of every no-break space.
QString FromRawText(QString text)
{
    return text.replace(QChar::ParagraphSeparator, u'\n').replace(QChar::LineSeparator, u'\n');
}
} // namespace

TextBox::TextBox(QWidget *parent)
    : QPlainTextEdit(parent)
{
    setTabChangesFocus(true);
    connect(this, &QPlainTextEdit::textChanged, this, [this] {
        const QString text = PlainText().replace(u'\n', "\r\n"_L1);
        // textChanged also comes when only formatting changes, so the texts are compared. m_text
        // is replaced before Change goes out, and handlers read the new text.
        if (std::exchange(m_text, text) != text)
            emit Change();
    });
}

void TextBox::SetText(const QString &text)
{
    const QString plain = WithPlainLineEnds(text);
    if (plain != PlainText())
        setPlainText(plain);
}

int TextBox::SelStart() const
{
    return PositionInText(textCursor().selectionStart());
}

int TextBox::SelLength() const
{
    return PositionInText(textCursor().selectionEnd()) - SelStart();
}

void TextBox::SetSelection(int start, int length)
{
    QTextCursor cursor = textCursor();
    cursor.setPosition(PositionInDocument(start));
    cursor.setPosition(PositionInDocument(start + length), QTextCursor::KeepAnchor);
    setTextCursor(cursor);
}

QString TextBox::PlainText() const
{
    return FromRawText(document()->toRawText());
}

QMimeData *TextBox::createMimeDataFromSelection() const
{
    auto *data = new QMimeData;
    data->setText(FromRawText(textCursor().selectedText()));
    return data;
}

int TextBox::PositionInText(int position) const
{
    // Adds one for each line end before the position: with "ab" and "cd" on two lines, the start
    // of "cd" is 3 in the document and 4 in the text.
    return position + document()->findBlock(position).blockNumber();
}

int TextBox::PositionInDocument(int position) const
{
    const QString before = m_text.left(position);
    // The way back: 4 has one CR before it and gives 3. Between CR and LF, 3 gives 2, the end of
    // the first line.
    return int(before.size() - before.count(u'\r'));
}
