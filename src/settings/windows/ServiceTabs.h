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
    static constexpr int HelpTopic = 1100;

    GoogleWebAPITab();

    /// Leads to the page at which a key is had.
    static QWidget *PageLink();

    void Tab_GoogleWebAPI_Load();
    void Tab_GoogleWebAPI_Save() const;

private:
    void BuildKeyFrame(QVBoxLayout *layout);

    QLineEdit *txtGoogleWebAPILicKey;
    QCheckBox *chkAlwaysUseGoogleAPI;
};

/// The user's account with the keyword research service.
class WordTrackerCredentials : public QWidget {
    Q_OBJECT
public:
    WordTrackerCredentials();

    void Show(const WordTrackerAccount &account);
    void ReadInto(WordTrackerAccount &account) const;

private:
    void chkUseCredentials_Click(bool checked);

    QCheckBox *chkUseCredentials;
    QWidget *m_account;
    QLineEdit *txtUserName;
    QLineEdit *txtPassword;
};

/// The way to the keyword research service.
class WordTrackerTab : public QWidget {
    Q_OBJECT
public:
    WordTrackerTab();

    void Tab_WordTrackerLogonSettings_Load();
    void Tab_WordTrackerLogonSettings_Save() const;

private:
    WordTrackerCredentials *fraCredentials;
    QLineEdit *txtServiceHost;
    QLineEdit *txtPartnerUser;
    QLineEdit *txtPartnerPassword;
};

/// The way to the log-analysis product.
class LoglumenTab : public QWidget {
    Q_OBJECT
public:
    LoglumenTab();

    void Tab_LoglumenLogonSettings_Load();
    /// With an incomplete local log-on nothing is stored, and the user told so under the title.
    bool Tab_LoglumenLogonSettings_Save(const QString &title) const;

private:
    QButtonGroup *optLglmOnDemandORSoftware;
    QLineEdit *txtSWServerName;
    QLineEdit *txtSWPort;
    QLineEdit *txtOnDemandHost;
    QLineEdit *txtReportPhrase;
};
