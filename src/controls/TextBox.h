#pragma once

#include <QPlainTextEdit>

/// A box for several lines. Its text, and positions in it (from 0), count a line end as the
/// two characters CR LF, as the files and the rules around it do.
class TextBox : public QPlainTextEdit {
    Q_OBJECT
public:
    explicit TextBox(QWidget *parent = nullptr);

    const QString &Text() const { return m_text; }
    /// An equal text changes nothing, not even the selection.
    void SetText(const QString &text);

    int SelStart() const;
    int SelLength() const;
    void SetSelection(int start, int length);

signals:
    /// The text is another one, by the user or by the program.
    void Change();

protected:
    QMimeData *createMimeDataFromSelection() const override;

private:
    QString PlainText() const;
    int PositionInDocument(int position) const;
    int PositionInText(int position) const;

    QString m_text;
};
