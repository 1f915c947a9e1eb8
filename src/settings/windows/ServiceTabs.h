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

    QLineEdit *txtGoogleWebAPILicKey = nullptr;
    QCheckBox *chkAlwaysUseGoogleAPI = nullptr;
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

    QCheckBox *chkUseCredentials = nullptr;
    QWidget *m_account = nullptr;
    QLineEdit *txtUserName = nullptr;
    QLineEdit *txtPassword = nullptr;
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
    QButtonGroup *optLglmOnDemandORSoftware = nullptr;
    QWidget *m_server = nullptr;
    QLineEdit *txtSWServerName = nullptr;
    QLineEdit *txtSWPort = nullptr;
};
