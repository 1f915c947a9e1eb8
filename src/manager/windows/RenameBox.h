#pragma once

#include <QLineEdit>

class MultiList;

/// The box in which a file's new name is typed, over its cell. Only Enter renames.
class RenameBox : public QLineEdit {
    Q_OBJECT
public:
    /// Lies on the list's parent.
    explicit RenameBox(MultiList *list);

    /// Over the first cell of the current row.
    void Open();
    void HideRenameBox();

signals:
    void Entered(const QString &oldName, const QString &typed);

protected:
    void keyPressEvent(QKeyEvent *event) override;

private:
    MultiList *m_list;
    QString m_oldName;
};
