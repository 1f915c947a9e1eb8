#include "core/CDataStore.h"

#include "core/CFile.h"
#include "core/RecordFormat.h"
#include "platform/AppInfo.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/Questions.h"
#include "platform/RunTimeError.h"
#include "platform/TextFunctions.h"

#include <QDateTime>
#include <QElapsedTimer>
#include <QSaveFile>
#include <QThread>
#include <QtEndian>

#include <map>
#include <optional>
#include <vector>

using namespace Qt::StringLiterals;
using RecordFormat::Field;
using RecordFormat::Record;

namespace {
constexpr QByteArrayView TimesMarker("RKX2FILETIMESTAMP");
constexpr qsizetype HeaderSize = 12;
constexpr qsizetype TrailerSize = TimesMarker.size() + 8;
constexpr double Millisecond = 1.0 / (24 * 60 * 60 * 1000);
constexpr int WaitForLockMs = 5000;

/// Days since 30 December 1899 in UTC, always later than the time that it replaces.
double TimeAfter(double replaced)
{
    const double now = double(QDateTime::currentMSecsSinceEpoch()) * Millisecond + 25569;
    return now > replaced ? now : replaced + Millisecond;
}

/// The order of names, without copies in upper case.
struct NameOrder {
    bool CaseSensitive = false;

    int Compare(const QString &a, const QString &b) const
    {
        const char16_t *left = reinterpret_cast<const char16_t *>(a.constData());
        const char16_t *right = reinterpret_cast<const char16_t *>(b.constData());
        const qsizetype common = qMin(a.size(), b.size());
        for (qsizetype i = 0; i < common; ++i) {
            if (left[i] == right[i])
                continue;
            const int difference =
                CaseSensitive ? left[i] - right[i] : UpperCase(left[i]) - UpperCase(right[i]);
            if (difference != 0)
                return difference;
        }
        return a.size() < b.size() ? -1 : a.size() > b.size();
    }
    bool operator()(const QString &a, const QString &b) const { return Compare(a, b) < 0; }

private:
    static int UpperCase(char16_t character) { return CommonModule::UpperCaseCharacter(character).unicode(); }
};

using Records = std::map<QString, Record, NameOrder>;

/// Where the field stands, or belongs.
struct FieldPlace {
    qsizetype Index = 0;
    bool Found = false;
};

FieldPlace FindPlace(const QList<Field> &fields, const QString &name, const NameOrder &order)
{
    const auto at = std::lower_bound(
        fields.cbegin(), fields.cend(), name,
        [&order](const Field &field, const QString &text) { return order(field.Name, text); });
    return {at - fields.cbegin(), at != fields.cend() && order.Compare(at->Name, name) == 0};
}

/// Fields in the order of their names; of equal names the last one holds.
void SortFields(QList<Field> &fields, const NameOrder &order)
{
    const auto outOfOrder = [&order](const Field &a, const Field &b) {
        return order.Compare(a.Name, b.Name) >= 0;
    };
    if (std::adjacent_find(fields.cbegin(), fields.cend(), outOfOrder) == fields.cend())
        return;
    std::stable_sort(fields.begin(), fields.end(),
                     [&order](const Field &a, const Field &b) { return order(a.Name, b.Name); });
    QList<Field> single;
    for (Field &field : fields) {
        if (!single.isEmpty() && order.Compare(single.constLast().Name, field.Name) == 0)
            single.last() = std::move(field);
        else
            single.append(std::move(field));
    }
    fields = std::move(single);
}

enum class FileState { Missing, Unreadable, Foreign, Good };

struct StoreFile {
    FileState State = FileState::Missing;
    QString Cause;
    std::optional<double> SaveTime;
};

double TakeTime(const char *&at)
{
    const double time = qFromLittleEndian<double>(at);
    at += sizeof(double);
    return time;
}

std::optional<double> SaveTimeOf(QByteArrayView bytes)
{
    if (bytes.size() < HeaderSize + TrailerSize
        || bytes.last(TrailerSize).first(TimesMarker.size()) != TimesMarker)
        return std::nullopt;
    return qFromLittleEndian<double>(bytes.last(8).data());
}

bool ParseRecords(const QByteArray &bytes, std::vector<Record> &records, qsizetype &position)
{
    if (bytes.size() < HeaderSize || !bytes.startsWith(RecordFormat::Magic))
        return false;
    const qint32 count = qFromLittleEndian<qint32>(bytes.constData() + HeaderSize - 4);
    position = HeaderSize;
    for (qint32 i = 0; i < count; ++i) {
        Record record;
        if (!RecordFormat::Read(bytes, position, record, records.empty() ? nullptr : &records.back()))
            return false;
        records.push_back(std::move(record));
    }
    return count >= 0;
}

void ParseTimes(const QByteArray &bytes, qsizetype position, std::vector<Record> &records)
{
    qsizetype times = 0;
    for (const Record &record : records)
        times += 1 + record.Fields.size();
    if (bytes.size() - position != times * 8 + TrailerSize)
        return;
    const char *at = bytes.constData() + position;
    for (Record &record : records) {
        record.Time = TakeTime(at);
        for (Field &field : record.Fields)
            field.Time = TakeTime(at);
    }
}

StoreFile ReadStore(const QString &path, bool withTimes, Records &records)
{
    StoreFile result;
    QFile file(path);
    if (!file.exists())
        return result;
    QByteArray bytes;
    if (file.open(QIODevice::ReadOnly))
        bytes = file.readAll();
    if (file.error() != QFile::NoError) {
        result.State = FileState::Unreadable;
        result.Cause = file.errorString();
        return result;
    }
    file.close();

    std::vector<Record> read;
    qsizetype position = 0;
    if (!ParseRecords(bytes, read, position)) {
        result.State = FileState::Foreign;
        return result;
    }
    if (withTimes) {
        result.SaveTime = SaveTimeOf(bytes);
        if (result.SaveTime)
            ParseTimes(bytes, position, read);
    }
    for (Record &record : read) {
        SortFields(record.Fields, records.key_comp());
        const QString name = record.Name;
        records.insert_or_assign(records.end(), name, std::move(record));
    }
    result.State = FileState::Good;
    return result;
}

std::optional<double> ReadSaveTime(const QString &path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly) || file.size() < HeaderSize + TrailerSize
        || !file.seek(file.size() - HeaderSize - TrailerSize))
        return std::nullopt;
    return SaveTimeOf(file.readAll());
}

QByteArray StoreBytes(const Records &records, std::optional<double> saveTime)
{
    QByteArray bytes(RecordFormat::Magic);
    char number[8];
    qToLittleEndian(qint32(records.size()), number);
    bytes.append(number, 4);
    for (const auto &entry : records)
        RecordFormat::Write(bytes, entry.second);
    if (!saveTime)
        return bytes;
    const auto appendTime = [&bytes, &number](double time) {
        qToLittleEndian(time, number);
        bytes.append(number, 8);
    };
    for (const auto &entry : records) {
        appendTime(entry.second.Time);
        for (const Field &field : entry.second.Fields)
            appendTime(field.Time);
    }
    bytes.append(TimesMarker.data(), TimesMarker.size());
    appendTime(*saveTime);
    return bytes;
}

QString InUseText(int number, const QString &text)
{
    return CommonProcs::FormatMessage(CommonModule::GetLocalizedText(number, text),
                                      {{u"%1"_s, AppInfo::ProductName()}});
}
} // namespace

struct CDataStore::Private {
    /// A deleted entry leaves its place: the cursor then stands before the one that followed.
    enum class Cursor { None, On, Before };

    struct Deletion {
        QString Record;
        std::optional<QString> Field;
        double Time;
    };

    QString Path;
    bool MultiUser = false;
    bool PathChanged = false;
    std::optional<double> SaveTime; ///< of the file last loaded or saved
    Records Content;
    QList<Deletion> Deletions;

    Records::iterator RecordAt = Content.end();
    Cursor RecordCursor = Cursor::None;
    qsizetype FieldAt = 0;
    Cursor FieldCursor = Cursor::None;

    const NameOrder Order() const { return Content.key_comp(); }
    Record *Current() const { return RecordCursor == Cursor::On ? &RecordAt->second : nullptr; }
    Field *CurrentField() const
    {
        Record *record = Current();
        return record && FieldCursor == Cursor::On ? &record->Fields[FieldAt] : nullptr;
    }

    void Empty()
    {
        Content.clear();
        Deletions.clear();
        LeaveRecord();
    }
    void LeaveRecord()
    {
        RecordAt = Content.end();
        RecordCursor = Cursor::None;
        FieldCursor = Cursor::None;
    }
    void MoveTo(Records::iterator record)
    {
        if (record == Content.end()) {
            LeaveRecord();
            return;
        }
        if (RecordCursor != Cursor::On || RecordAt != record)
            FieldCursor = Cursor::None;
        RecordAt = record;
        RecordCursor = Cursor::On;
    }
    void MoveToField(qsizetype index)
    {
        const Record *record = Current();
        FieldCursor = record && index >= 0 && index < record->Fields.size() ? Cursor::On : Cursor::None;
        FieldAt = index;
    }

    void MarkChanged(Record &record, Field &field)
    {
        if (!MultiUser)
            return;
        field.Time = TimeAfter(field.Time);
        field.Changed = true;
        record.Time = qMax(field.Time, TimeAfter(record.Time));
    }
    void Remember(Record &record, const Field &field)
    {
        if (!MultiUser)
            return;
        Deletions.append({record.Name, field.Name, TimeAfter(field.Time)});
        record.Time = TimeAfter(record.Time);
    }
    void Remember(const Record &record)
    {
        if (!MultiUser)
            return;
        double latest = record.Time;
        for (const Field &field : record.Fields)
            latest = qMax(latest, field.Time);
        Deletions.append({record.Name, std::nullopt, TimeAfter(latest)});
    }

    void Set(Record &record, Field &field, const QString &value)
    {
        field.Value = value;
        MarkChanged(record, field);
    }
    Field &Insert(Record &record, qsizetype index, const QString &name)
    {
        record.Fields.insert(index, Field{name, {}});
        if (&record == Current() && FieldCursor != Cursor::None && index <= FieldAt)
            ++FieldAt;
        MarkChanged(record, record.Fields[index]);
        return record.Fields[index];
    }

    QString Write(double replacedSaveTime);
    QString Merge();
    void ApplyDeletions(Records &records) const;
    void ApplyChanges(Records &records) const;
    void Replace(Records &&records);
};

void CDataStore::Private::ApplyDeletions(Records &records) const
{
    for (const Deletion &deletion : Deletions) {
        const auto at = records.find(deletion.Record);
        if (at == records.end())
            continue;
        QList<Field> &fields = at->second.Fields;
        if (deletion.Field) {
            const FieldPlace place = FindPlace(fields, *deletion.Field, Order());
            if (place.Found && fields.at(place.Index).Time <= deletion.Time)
                fields.removeAt(place.Index);
            continue;
        }
        fields.removeIf([&deletion](const Field &field) { return field.Time <= deletion.Time; });
        if (fields.isEmpty() && at->second.Time <= deletion.Time)
            records.erase(at);
    }
}

void CDataStore::Private::ApplyChanges(Records &records) const
{
    for (const auto &[name, own] : Content) {
        const bool changed = own.Changed
            || std::any_of(own.Fields.cbegin(), own.Fields.cend(),
                           [](const Field &field) { return field.Changed; });
        if (!changed)
            continue;
        Record &record = records.try_emplace(name, Record{name, {}}).first->second;
        record.Time = qMax(record.Time, own.Time);
        record.Changed = own.Changed;
        for (const Field &field : own.Fields) {
            if (!field.Changed)
                continue;
            const FieldPlace place = FindPlace(record.Fields, field.Name, Order());
            if (!place.Found)
                record.Fields.insert(place.Index, field);
            else if (record.Fields.at(place.Index).Time <= field.Time)
                record.Fields[place.Index] = field;
        }
    }
}

/// Takes over the records; the cursors go on by name.
void CDataStore::Private::Replace(Records &&records)
{
    const Cursor recordCursor = RecordCursor;
    const Cursor fieldCursor = FieldCursor;
    const bool atEnd = RecordAt == Content.end();
    const QString recordName = atEnd ? QString() : RecordAt->first;
    std::optional<QString> fieldName;
    if (const Record *record = Current();
        record && fieldCursor != Cursor::None && FieldAt < record->Fields.size())
        fieldName = record->Fields.at(FieldAt).Name;

    Content = std::move(records);
    LeaveRecord();
    if (recordCursor == Cursor::None)
        return;
    RecordAt = atEnd ? Content.end() : Content.lower_bound(recordName);
    RecordCursor = recordCursor;
    if (recordCursor == Cursor::Before)
        return;
    if (RecordAt == Content.end() || Order().Compare(RecordAt->first, recordName) != 0) {
        LeaveRecord();
        return;
    }
    const QList<Field> &fields = RecordAt->second.Fields;
    const FieldPlace place =
        fieldName ? FindPlace(fields, *fieldName, Order()) : FieldPlace{fields.size(), true};
    FieldAt = place.Index;
    FieldCursor = fieldCursor == Cursor::On && !place.Found ? Cursor::None : fieldCursor;
}

/// Brings in what other programs saved since. Returns the cause of a failure.
QString CDataStore::Private::Merge()
{
    Records records(Order());
    const StoreFile file = ReadStore(Path, true, records);
    switch (file.State) {
    case FileState::Missing:
        return {};
    case FileState::Unreadable:
        return file.Cause;
    case FileState::Foreign: {
        // Kept aside: its content may still be of use to somebody.
        const QString aside = Path + u".bad"_s;
        QFile::remove(aside);
        return QFile::rename(Path, aside) ? QString() : u"The damaged file could not be renamed."_s;
    }
    case FileState::Good:
        break;
    }
    ApplyDeletions(records);
    ApplyChanges(records);
    Replace(std::move(records));
    return {};
}

/// Returns the cause of a failure.
QString CDataStore::Private::Write(double replacedSaveTime)
{
    std::optional<double> saveTime;
    if (MultiUser)
        saveTime = TimeAfter(replacedSaveTime);
    const QByteArray bytes = StoreBytes(Content, saveTime);
    QSaveFile file(Path);
    if (!file.open(QIODevice::WriteOnly) || file.write(bytes) != bytes.size() || !file.commit())
        return file.errorString();
    SaveTime = saveTime;
    PathChanged = false;
    if (MultiUser) {
        Deletions.clear();
        for (auto &entry : Content) {
            entry.second.Changed = false;
            for (Field &field : entry.second.Fields)
                field.Changed = false;
        }
    }
    return {};
}

CDataStore::CDataStore()
    : d(std::make_unique<Private>())
{
}
CDataStore::~CDataStore() = default;
CDataStore::CDataStore(CDataStore &&) noexcept = default;
CDataStore &CDataStore::operator=(CDataStore &&) noexcept = default;

QString CDataStore::FileName() const
{
    return d->Path;
}

void CDataStore::SetFileName(const QString &path)
{
    d->PathChanged = d->PathChanged || path != d->Path;
    d->Path = path;
}

bool CDataStore::CaseSensitive() const
{
    return d->Order().CaseSensitive;
}

void CDataStore::SetCaseSensitive(bool caseSensitive)
{
    Records records(NameOrder{caseSensitive});
    for (auto &entry : d->Content)
        records.emplace(entry.first, std::move(entry.second));
    d->Content = std::move(records);
    d->LeaveRecord();
}

bool CDataStore::Load(bool openForMultiUser)
{
    d->Empty();
    d->MultiUser = openForMultiUser;
    d->SaveTime.reset();
    d->PathChanged = false;
    if (d->Path.isEmpty())
        return false;
    const QString path = CommonProcs::NormalizePath(d->Path);
    if (openForMultiUser) {
        const QString lockPath = CFile::LockPath(path);
        QElapsedTimer waiting;
        waiting.start();
        for (CFile lock;
             QFile::exists(lockPath) && !lock.OpenFile(lockPath, CFile::ReadBytes, true, false);) {
            if (waiting.elapsed() >= WaitForLockMs && QFile::exists(lockPath))
                throw RunTimeError(
                    ErrorNumber::PermissionDenied, u"CDataStore.Load"_s,
                    InUseText(
                        4700,
                        u"Could not read data file because it was in use by another instance of %1."_s));
            QThread::msleep(250);
        }
    }
    const StoreFile file = ReadStore(path, openForMultiUser, d->Content);
    d->LeaveRecord();
    d->SaveTime = file.SaveTime;
    return file.State == FileState::Good;
}

bool CDataStore::Save(bool onlyTryToLockOnceThenFail, bool allowFailWithoutError)
{
    if (d->Path.isEmpty())
        return false;
    for (;;) {
        const QString path = CommonProcs::NormalizePath(d->Path);
        CFile lock;
        QElapsedTimer waiting;
        waiting.start();
        for (int pause = 1; !lock.OpenFile(CFile::LockPath(path), CFile::ReadWriteBytes, true, false);
             pause = qMin(pause * 2, 20)) {
            if (onlyTryToLockOnceThenFail || waiting.elapsed() >= WaitForLockMs) {
                if (!allowFailWithoutError)
                    Questions::Tell(
                        InUseText(
                            4701,
                            u"Could not save data file because it was in use by another instance of %1."_s),
                        AppInfo::ProductName(), Questions::Icon::Warning);
                return false;
            }
            QThread::msleep(pause);
        }
        const std::optional<double> stored = d->MultiUser ? ReadSaveTime(path) : std::nullopt;
        QString cause;
        if (d->MultiUser && !d->PathChanged && QFile::exists(path) && (!stored || stored != d->SaveTime))
            cause = d->Merge();
        if (cause.isEmpty())
            cause = d->Write(stored.value_or(0));
        lock.CloseAndDelete();
        if (cause.isEmpty())
            return true;
        if (allowFailWithoutError || !CFile::AskToRetry(path, cause))
            return false;
    }
}

void CDataStore::Clear()
{
    d->Empty();
}

void CDataStore::FirstRecord()
{
    d->MoveTo(d->Content.begin());
}

void CDataStore::NextRecord()
{
    switch (d->RecordCursor) {
    case Private::Cursor::None:
        return FirstRecord();
    case Private::Cursor::On:
        return d->MoveTo(std::next(d->RecordAt));
    case Private::Cursor::Before:
        return d->MoveTo(d->RecordAt);
    }
}

void CDataStore::PreviousRecord()
{
    if (d->RecordCursor == Private::Cursor::None)
        return LastRecord();
    d->MoveTo(d->RecordAt == d->Content.begin() ? d->Content.end() : std::prev(d->RecordAt));
}

void CDataStore::LastRecord()
{
    d->MoveTo(d->Content.empty() ? d->Content.end() : std::prev(d->Content.end()));
}

void CDataStore::FindRecord(const QString &name)
{
    d->MoveTo(d->Content.find(name));
}

bool CDataStore::BadRecord() const
{
    return !d->Current();
}

QString CDataStore::RecordName() const
{
    const Record *record = d->Current();
    return record ? record->Name : QString();
}

int CDataStore::RecordCount() const
{
    return int(d->Content.size());
}

bool CDataStore::AddRecord(const QString &name)
{
    const QString trimmed = TextFunctions::Trim(name);
    if (trimmed.isEmpty()) {
        d->LeaveRecord();
        return false;
    }
    const auto [at, inserted] = d->Content.try_emplace(trimmed, Record{trimmed, {}});
    if (inserted && d->MultiUser) {
        at->second.Time = TimeAfter(0);
        at->second.Changed = true;
    }
    d->MoveTo(at);
    return inserted;
}

bool CDataStore::DeleteRecord(const QString &name)
{
    const auto at = d->Content.find(name);
    if (at == d->Content.end())
        return false;
    d->Remember(at->second);
    const bool underCursor = d->RecordCursor != Private::Cursor::None && at == d->RecordAt;
    const auto following = d->Content.erase(at);
    if (underCursor) {
        d->RecordAt = following;
        d->RecordCursor = Private::Cursor::Before;
        d->FieldCursor = Private::Cursor::None;
    }
    return true;
}

void CDataStore::FirstField()
{
    d->MoveToField(0);
}

void CDataStore::NextField()
{
    if (d->FieldCursor == Private::Cursor::None)
        return FirstField();
    d->MoveToField(d->FieldCursor == Private::Cursor::On ? d->FieldAt + 1 : d->FieldAt);
}

void CDataStore::PreviousField()
{
    if (d->FieldCursor == Private::Cursor::None)
        return LastField();
    d->MoveToField(d->FieldAt - 1);
}

void CDataStore::LastField()
{
    d->MoveToField(FieldCount() - 1);
}

void CDataStore::FindField(const QString &name)
{
    const Record *record = d->Current();
    const FieldPlace place = record ? FindPlace(record->Fields, name, d->Order()) : FieldPlace();
    d->MoveToField(place.Found ? place.Index : -1);
}

bool CDataStore::BadField() const
{
    return !d->CurrentField();
}

QString CDataStore::FieldName() const
{
    const Field *field = d->CurrentField();
    return field ? field->Name : QString();
}

QString CDataStore::FieldValue() const
{
    const Field *field = d->CurrentField();
    return field ? field->Value : QString();
}

void CDataStore::SetFieldValue(const QString &value)
{
    if (Field *field = d->CurrentField())
        d->Set(*d->Current(), *field, value);
}

int CDataStore::FieldCount() const
{
    const Record *record = d->Current();
    return record ? int(record->Fields.size()) : 0;
}

bool CDataStore::AddField(const QString &name)
{
    Record *record = d->Current();
    const QString trimmed = TextFunctions::Trim(name);
    if (!record || trimmed.isEmpty()) {
        d->MoveToField(-1);
        return false;
    }
    const FieldPlace place = FindPlace(record->Fields, trimmed, d->Order());
    if (!place.Found)
        d->Insert(*record, place.Index, trimmed);
    d->MoveToField(place.Index);
    return !place.Found;
}

bool CDataStore::DeleteField(const QString &name)
{
    Record *record = d->Current();
    const FieldPlace place = record ? FindPlace(record->Fields, name, d->Order()) : FieldPlace();
    if (!place.Found)
        return false;
    d->Remember(*record, record->Fields.at(place.Index));
    record->Fields.removeAt(place.Index);
    if (d->FieldCursor == Private::Cursor::None)
        return true;
    if (place.Index < d->FieldAt)
        --d->FieldAt;
    else if (place.Index == d->FieldAt)
        d->FieldCursor = Private::Cursor::Before;
    return true;
}

bool CDataStore::DeleteAllFields()
{
    Record *record = d->Current();
    if (!record || record->Fields.isEmpty())
        return false;
    for (const Field &field : std::as_const(record->Fields))
        d->Remember(*record, field);
    record->Fields.clear();
    d->FieldCursor = Private::Cursor::None;
    return true;
}

QString CDataStore::GetRecordValue(const QString &field, const QString &defaultText) const
{
    const Record *record = d->Current();
    const FieldPlace place = record ? FindPlace(record->Fields, field, d->Order()) : FieldPlace();
    return place.Found ? record->Fields.at(place.Index).Value : defaultText;
}

bool CDataStore::SetRecordValue(const QString &field, const QString &value)
{
    Record *record = d->Current();
    if (!record || field.isEmpty())
        return false;
    const FieldPlace place = FindPlace(record->Fields, field, d->Order());
    d->Set(*record, place.Found ? record->Fields[place.Index] : d->Insert(*record, place.Index, field),
           value);
    return true;
}

QString CDataStore::GetValue(const QString &record, const QString &field, const QString &defaultText) const
{
    const auto at = d->Content.find(record);
    if (at == d->Content.end())
        return defaultText;
    const FieldPlace place = FindPlace(at->second.Fields, field, d->Order());
    return place.Found ? at->second.Fields.at(place.Index).Value : defaultText;
}

bool CDataStore::SetValue(const QString &record, const QString &field, const QString &value)
{
    const auto at = d->Content.find(record);
    if (at == d->Content.end())
        return false;
    const FieldPlace place = FindPlace(at->second.Fields, field, d->Order());
    if (!place.Found)
        return false;
    d->Set(at->second, at->second.Fields[place.Index], value);
    return true;
}
