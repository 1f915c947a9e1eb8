#pragma once

#include "ftp/CFtpClient.h"

class QPlainTextEdit;

/// Lets an FTP client write into a text box: client.SetResultsTextbox(new ResultsTextbox(box)).
/// It lives as long as the box.
class ResultsTextbox : public FtpLog {
    Q_OBJECT
public:
    explicit ResultsTextbox(QPlainTextEdit *box);

    void AddLine(const QString &text) override;
    void ShowProgress(const QString &text) override;

private:
    QPlainTextEdit *m_box;
    QString m_progress; ///< the last such line
};
