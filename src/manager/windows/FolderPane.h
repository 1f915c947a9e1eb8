#pragma once

#include "manager/FileSystemWatcher.h"
#include "manager/ListColumns.h"
#include "manager/ListedFiles.h"
#include "manager/RecentFolders.h"
#include "platform/ConnectHandler.h"
#include "platform/windows/Localisation.h"

#include <QMenu>
#include <QPushButton>

class ComboBox;
class MultiList;
class QHBoxLayout;
class QLabel;
class RenameBox;

/// A tab of the mission manager: a box of folders, buttons, and the list of the first folder's
/// files, which follows the disk and in which they are sorted, renamed and deleted.
class FolderPane : public QWidget {
    Q_OBJECT
public:
    static constexpr int HelpTopic = 369;

    QString Folder() const { return m_watcher.Listing().Folder; }
    /// Lists the folder that was used last.
    void ShowFirstFolder();
    void AddFolderToMRU(const QString &folder);
    void EnableFolderControls(bool enable);
    void StartRename();

protected:
    void resizeEvent(QResizeEvent *event) override;
    void showEvent(QShowEvent *event) override;
    struct Setup {
        QString SettingsKey;
        QString FirstFolder{}; ///< until one was chosen; empty: that of the missions
        QString ChooserTitle;
        QString CountCaption;
        QString DeleteQuestion;
        ListedFiles::Extension Extension;
        // Of the controls
        QString BoxName;
        QString SelectName;
        QString ListName;
        QString CountName;
        QString HelpName;
        QString PopupName;
    };
    /// `lead` stands before the box of folders.
    FolderPane(Setup setup, QWidget *lead);

    virtual QStringList Patterns() const = 0;
    /// The listing is new. Ends, perhaps later, with Refresh.
    virtual void Populate() = 0;
    struct Rows {
        QList<QStringList> Leading; ///< stay on top, and are no files
        QList<QStringList> Files;
    };
    virtual Rows RowsIn(ListOrder order) const = 0;
    /// Buttons and popup items follow the current row. False when that has no popup menu.
    virtual bool UpdateCommands() = 0;
    virtual void OpenCurrentRow() = 0;

    const FolderListing &Listing() const { return m_watcher.Listing(); }
    /// They are sorted by the first one.
    void SpecifyColumns(const QList<ListColumn> &columns);
    /// Fills the list anew; the current row and the scrolling stay.
    void Refresh();
    bool ShowsMessage() const { return !m_message.isEmpty(); }
    /// Both are empty when the current row is no file.
    QString CurrentName() const;
    QString CurrentPath() const;
    void DeleteCurrent();
    void SelectFolder();

    /// Before Help, after the others.
    void AddToButtonRow(QWidget *control);
    template <class Pane, class Handler>
    QAction *AddItem(Pane *pane, const QString &name, const QString &caption, Handler handler)
    {
        QAction *item = Named(m_popup->addAction(caption), name);
        ConnectHandler(item, &QAction::triggered, pane, handler);
        return item;
    }
    /// Does what the popup item does, and is enabled while that is offered.
    QPushButton *AddButton(const QString &name, const QString &caption, QAction *item);

    MultiList *const m_list;
    QMenu *const m_popup;

private:
    void ConnectList();
    void ShowFolders();
    void ChooseEntry();
    void CheckTypedFolder();
    bool IsShown(const QString &folder) const;
    void ShowMessage(const QString &text);
    void Reload();
    void Display();
    /// Room that no column needs goes to texts that would be cut.
    void ApplyWidths();
    double WidestText(int column) const;
    void SortBy(int column);
    void MakeCurrent(const QString &firstCell);
    void ShowPopup(Qt::MouseButton button, Qt::KeyboardModifiers, int x, int y);
    void PressKey(int &key);
    void Rename(const QString &oldName, const QString &typed);

    const Setup m_setup;
    RecentFolders m_recent;
    FileSystemWatcher m_watcher;
    QList<ListColumn> m_columns;
    ListOrder m_order;
    int m_leadingRows = 0;
    QString m_message; ///< stands alone in the list
    QString m_renamed; ///< becomes current when it shows up

    ComboBox *m_folderBox;
    QPushButton *m_selectFolder;
    QHBoxLayout *m_buttonRow;
    QLabel *m_count;
    RenameBox *txtRenameFile = nullptr;
};
