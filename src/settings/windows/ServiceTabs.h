#pragma once

#include "settings/ServiceSettings.h"

#include <QWidget>

class QButtonGroup;
class QCheckBox;
class QLineEdit;
class QVBoxLayout;

/// The web API of a search engine.
class GoogleWebAPITab : public QWidget {
    Q_OBJECT
public:
    GoogleWebAPITab();

    void Tab_GoogleWebAPI_Load();
    void Tab_GoogleWebAPI_Save() const;

private:
    void BuildKeyFrame(QVBoxLayout *layout);

    QLineEdit *txtGoogleWebAPILicKey;
    QCheckBox *chkAlwaysUseGoogleAPI;
};

/// The account with the keyword research service.
class WordTrackerTab : public QWidget {
    Q_OBJECT
public:
    WordTrackerTab();

    void Tab_WordTrackerLogonSettings_Load();
    void Tab_WordTrackerLogonSettings_Save() const;

private:
    void chkUseCredentials_Click(bool checked);

    QCheckBox *chkUseCredentials;
    QWidget *m_account;
    QLineEdit *txtUserName;
    QLineEdit *txtPassword;
};

/// The way to the log-analysis product.
class LoglumenTab : public QWidget {
    Q_OBJECT
public:
    LoglumenTab();

    void Tab_LoglumenLogonSettings_Load();
    /// An incomplete local log-on is not stored, and the user told so.
    void Tab_LoglumenLogonSettings_Save() const;

private:
    QButtonGroup *optLglmOnDemandORSoftware;
    QLineEdit *txtSWServerName;
    QLineEdit *txtSWPort;
};
