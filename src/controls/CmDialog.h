#pragma once

#include <QStringList>

class QWidget;

/// The file dialogs of all windows. Each answers with nothing when the user cancels.
namespace CmDialog {
struct Request {
    QString DialogTitle{};
    QString Filter{}; ///< pairs of a description and patterns, all separated by "|"
    int FilterIndex = 1; ///< from 1; afterwards the one that the user chose
    QString InitDir{};
    QString FileName{}; ///< the proposed name, with or without its folder
    QString DefaultExt{}; ///< for a typed name that has none
    bool FileMustExist = true; ///< when opening
    bool OverwritePrompt = true; ///< when saving
};

QString ShowOpen(QWidget *owner, Request &request);
QString ShowOpen(QWidget *owner, Request &&request);
QStringList ShowOpenSeveral(QWidget *owner, Request request);
QString ShowSave(QWidget *owner, Request request);
/// The answer is a usable name that ends in DefaultExt, whatever the user typed; it is for this
/// name that the user has agreed to overwrite.
QString ShowSaveWithExtension(QWidget *owner, Request request);

/// For a name that CommonProcs::IsValidFileName refuses.
void TellInvalidName(const QString &name, const QString &title);

/// For tests: the files chosen in the next dialogs, first in first out; what was asked is kept.
void AnswerBeforehand(const QList<QStringList> &answers);
QList<Request> TakeAsked();
} // namespace CmDialog
