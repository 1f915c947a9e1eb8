#pragma once

#include <QHash>
#include <QString>

#include <functional>

/// Knows how the disk spells names that are asked for without regard to letter case. A folder
/// is listed once; from then on the system tells what changes in it. So a run may make
/// thousands of new files in one folder.
class FolderNames {
public:
    static FolderNames &OfThisThread();
    ~FolderNames();
    Q_DISABLE_COPY_MOVE(FolderNames)

    /// The entry that differs from the name in letter case only; empty without one.
    QString Spelling(const QString &folder, const QString &name);

    /// Calls for each entry until the answer is false.
    static void ForEach(const QString &folder, const std::function<bool(const QString &)> &each);

private:
    using Names = QMultiHash<QString, QString>; ///< spellings by the name in upper case

    FolderNames() = default;
    void ReadChanges();
    void Forget();

    QHash<int, Names> m_folders; ///< by their watches
    int m_changes = -1;
};
