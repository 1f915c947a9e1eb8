#pragma once

#include "ftp/CFtpClient.h"

#include <QDialog>

class QLabel;
class QListWidget;
class QListWidgetItem;
class QPlainTextEdit;
class QPushButton;
class ResultsTextbox;

/// Lets the user pick a folder of an FTP server, and delete what lies there:
///
///     frmFTPDirectories picker(this);
///     picker.SetFtpClient(client);
///     picker.SelectedDirectory = FTPDirectory->text();
///     picker.exec();
///     if (!picker.SelectedDirectory.isEmpty()) ...
class frmFTPDirectories : public QDialog {
    Q_OBJECT
public:
    explicit frmFTPDirectories(QWidget *owner = nullptr);

    /// The client's log goes to this window from here on.
    void SetFtpClient(const std::shared_ptr<CFtpClient> &client);

    /// The folder to open first, then the chosen one: empty when the user cancelled, as it was
    /// when the log-in failed.
    QString SelectedDirectory;

    void reject() override;

protected:
    void showEvent(QShowEvent *event) override;

private:
    void BuildLayout();
    void Form_Activate();
    void Form_KeyDown();
    void lstDirectories_DblClick();
    void lstDirectories_KeyDown();
    void cmdOK_Click();
    void cmdCancel_Click();
    void m_oFtpClient_AbortFinished();

    /// Tells why the first folder did not open. True when another one shall be listed.
    bool GoesOnAfter(const RunTimeError &error);
    void loadDirContents();
    QString CurrentEntry() const;
    bool ConfirmDeletion(const QList<QListWidgetItem *> &entries) const;
    /// False when the others shall stay.
    bool DeleteEntry(CFtpClient &client, QListWidgetItem *entry);
    void SetBusy(bool busy);
    void CloseWindow();

    QLabel *lblInstructions;
    QListWidget *lstDirectories;
    QLabel *lblDeleteInstructions;
    QLabel *lblStatusMessageLabel;
    QPlainTextEdit *txtFtpResults;
    QLabel *lblStatusMessageDescription;
    QPushButton *cmdOK;
    QPushButton *cmdCancel;

    ResultsTextbox *m_log;
    std::shared_ptr<CFtpClient> m_oFtpClient;
    bool m_activated = false;
    bool m_busy = false; ///< the client works
    bool m_cancelled = false;
};
