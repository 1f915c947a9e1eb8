#pragma once

#include "upload/FtpSites.h"
#include "upload/windows/UploadPage.h"

class ComboBox;
class QButtonGroup;
class QGroupBox;

/// The server for the built-in FTP client, the saved sites, and the proxy.
class UploadFtpPage : public UploadPage {
    Q_OBJECT
public:
    UploadFtpPage();

    /// The saved site that the mission names takes the place of its own server.
    void Load(const UploadMission &mission) override;
    void Save(UploadMission &mission) const override;
    QWidget *ControlFor(UploadField field) const override;

    FtpProxy CurrentProxy() const;
    /// Offers the saved sites as they are now.
    void FillTitles();
    /// False when a host is there already.
    bool ProposeHost(const QString &host);

    QCheckBox *const chkUseBuiltInFTP;

signals:
    void FieldRefused(UploadField field);

private:
    QGroupBox *NewServerGroup();
    QGroupBox *NewProxyGroup();
    void ShowProxy(const FtpProxy &proxy);
    /// Of the title in the box; False when there is none.
    bool ShowSite();
    void cboFTPTitle_Click();
    void cboFTPTitle_LostFocus();
    void cmdDeleteFTPTitle_Click();
    void cmdSelectFTPDirectory_Click();

    ComboBox *cboFTPTitle;
    QLineEdit *txtFTPHost;
    QLineEdit *txtFTPPort;
    QLineEdit *txtFTPDirectory;
    QLineEdit *txtFTPUserName;
    QButtonGroup *optProxy;
    QLineEdit *txtProxyHost;
    QLineEdit *txtProxyPort;
    QLineEdit *txtProxyUserName;
    QLineEdit *txtProxyPassword;
    bool m_titleTyped = false; ///< since its site was last looked for
};
