#pragma once

#include <QDialog>

class QListWidget;

/// Lets the user add and delete noise words, or go back to those of the engine.
class frmEditNoiseWords : public QDialog {
    Q_OBJECT
public:
    /// The list as the user leaves it, however the dialog is closed.
    static QStringList EditNoiseWordsList(const QStringList &words, const QStringList &defaults,
                                          QWidget *owner);

private:
    frmEditNoiseWords(const QStringList &words, const QStringList &defaults, QWidget *owner);
    void ShowWords(const QStringList &words);
    void cmdAdd_Click();
    void cmdDelete_Click();

    QStringList m_words; ///< as listed
    QListWidget *lstNoiseWords;
};
