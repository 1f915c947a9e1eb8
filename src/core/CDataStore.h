#pragma once

#include <QString>

#include <memory>

/// A record store: named records of named texts, held in memory and written whole to one
/// file. In multi-user mode a save keeps what other programs saved since.
class CDataStore {
public:
    CDataStore();
    ~CDataStore();
    CDataStore(CDataStore &&) noexcept;
    CDataStore &operator=(CDataStore &&) noexcept;

    QString FileName() const;
    void SetFileName(const QString &path);
    bool CaseSensitive() const;
    void SetCaseSensitive(bool caseSensitive); ///< before the store is filled

    bool Load(bool openForMultiUser = false);
    bool Save(bool onlyTryToLockOnceThenFail = false, bool allowFailWithoutError = false);
    void Clear();

    void FirstRecord();
    void NextRecord();
    void PreviousRecord();
    void LastRecord();
    void FindRecord(const QString &name);
    bool BadRecord() const;
    QString RecordName() const;
    int RecordCount() const;
    /// Makes the record current. True only when it was inserted.
    bool AddRecord(const QString &name);
    bool DeleteRecord(const QString &name);

    void FirstField();
    void NextField();
    void PreviousField();
    void LastField();
    void FindField(const QString &name);
    bool BadField() const;
    QString FieldName() const;
    QString FieldValue() const;
    void SetFieldValue(const QString &value);
    int FieldCount() const;
    /// Makes the field current. True only when it was inserted.
    bool AddField(const QString &name);
    bool DeleteField(const QString &name);
    bool DeleteAllFields();

    // These move no cursor.
    QString GetRecordValue(const QString &field, const QString &defaultText = {}) const;
    bool SetRecordValue(const QString &field, const QString &value);
    QString GetValue(const QString &record, const QString &field, const QString &defaultText = {}) const;
    bool SetValue(const QString &record, const QString &field, const QString &value);

private:
    struct Private;
    std::unique_ptr<Private> d;
};
