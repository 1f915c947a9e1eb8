#pragma once

#include "platform/CCollectionEx.h"

#include <QList>
#include <QString>
#include <QStringList>
#include <QVariant>

#include <memory>

/// A stack whose empty state is no error.
template <class T = QVariant> class CStack {
public:
    void Push(const T &item) { m_items.append(item); }
    T Pop() { return m_items.isEmpty() ? T() : m_items.takeLast(); }
    T Peek(const T &defaultValue = {}) const { return m_items.isEmpty() ? defaultValue : m_items.last(); }
    bool IsEmpty() const { return m_items.isEmpty(); }

private:
    QList<T> m_items;
};

/// An ordered list of from=to pairs.
class CMapString {
public:
    QString Delimiter = QStringLiteral(",");
    bool CaseSensitive = false;

    QString MapString() const;
    void SetMapString(const QString &text);
    void Clear() { m_pairs.clear(); }
    int Count() const { return int(m_pairs.size()); }
    QString MapFrom(int position) const; ///< positions from 1
    QString MapTo(int position) const;
    int LookupIndex(const QString &from) const; ///< -1 without such a pair
    QString LookupString(const QString &from, bool defaultToFrom = false) const;
    void SetMapTo(const QString &from, const QString &to);

private:
    QList<std::pair<QString, QString>> m_pairs;
};

/// The position of a run in work of two kinds.
class CProgress {
public:
    enum Kind { ReportStep = 0, Download = 1 };

    void Reset(int reportWeight, int downloadWeight);
    void AddToMaxPosition(int kind, double count);
    void AddToCurrPosition(int kind, double count);
    double CurrPosition() const { return m_position; }
    void SetCurrPosition(double position) { m_position = position; }
    double MaxPosition() const { return m_maximum; }

private:
    double m_weights[2] = {};
    double m_position = 0;
    double m_maximum = 0;
};

struct CFileItem {
    QString Name;
    QString Path; ///< the folder
    QString FileType;
    QString NewPath;
    QString NewName;

    QString FullPathName() const;
};

/// Files by their full path, in order of insertion.
class CFileList {
public:
    using ItemPointer = std::shared_ptr<CFileItem>;

    ItemPointer Add(const QString &name, const QString &folder, const QString &type,
                    const QString &newFolder = {}, const QString &newName = {});
    ItemPointer Item(const QString &key) const;
    ItemPointer Item(int position) const;
    int Count() const { return m_items.Count(); }
    /// Copies the named files of a folder into another one.
    void AddCopies(const QString &folder, const QStringList &names, const QString &copyDestination,
                   const QString &statusDescription, bool shortenNames);
    void AddFilesFromDirectory(const QString &folder, bool subFolders, const QString &masks,
                               const QString &copyDestination = {}, const QString &statusDescription = {},
                               bool shortenNames = false);

    auto begin() const { return m_items.begin(); }
    auto end() const { return m_items.end(); }

private:
    /// What holds for a folder and all below it.
    struct DirectoryCopy {
        bool SubFolders = false;
        QStringList Masks;
        QString Destination;
        QString Status;
        bool ShortenNames = false;
        int Done = 0;
    };
    void AddDirectory(const QString &folder, const QString &destination, DirectoryCopy &copy);
    void AddFile(const QString &folder, const QString &name, const QString &destination, DirectoryCopy &copy);
    static QString ShortName(const QString &folder, const QString &name);

    CCollectionEx<ItemPointer> m_items;
};
