#pragma once

#include <QDialog>

class QButtonGroup;
class QCheckBox;
class QLineEdit;
class QPushButton;
class TextBox;

/// "Import URLs": a list of addresses is typed, loaded from a file or gathered from the site.
class frmSubmitterImport : public QDialog {
    Q_OBJECT
public:
    /// The lines of the list that hold anything, as they stand; none when the user cancels.
    /// Events run meanwhile: the calling form may be gone afterwards.
    static QStringList GetListOfURLs(const QString &Domain, QWidget *CallingForm);

private:
    enum ImportOption { CustomList = 1, FromFile = 2, FromSite = 3 };

    frmSubmitterImport(const QString &domain, QWidget *owner);
    QWidget *BuildSources();
    void BuildSpiderSettings();

    void UpdateControls();
    void chkUseFilters_Click();
    void cmdLoadFile_Click();
    void cmdSpiderNow_Click();
    void cmdSaveAs_Click();
    void cmdOK_Click();

    QString m_sStartUrl;

    QButtonGroup *optImportOption;
    QPushButton *cmdLoadFile;
    QPushButton *cmdSpiderNow;
    QWidget *m_spiderSettings;
    QLineEdit *txtSpiderDepth;
    QCheckBox *chkUseFilters;
    TextBox *txtFilterStrings;
    TextBox *txtUrlList;
};
