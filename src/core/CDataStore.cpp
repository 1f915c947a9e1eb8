/*
 * Holds records of named fields in memory, walks them with a record and a field cursor, and loads
 * and saves them. Set the file name and case rule first, then Load, change and Save. In multi-user
 * mode changes get a time and a mark, and deletions are listed. When another program has saved
 * since, Save reads the file again, applies the deletions and then the marked changes to it, takes
 * the result over as its own content and writes that, all under a file lock.
 */
#include "core/CDataStore.h"

#include "core/CFile.h"
#include "core/StoreContent.h"
#include "platform/AppInfo.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/FileLock.h"
#include "platform/Questions.h"
#include "platform/RunTimeError.h"
#include "platform/SaveFile.h"
#include "platform/TextFunctions.h"

#include <QFile>

#include <chrono>
#include <optional>

using namespace Qt::StringLiterals;
using RecordFormat::Field;
using Entry = StoreContent::Entry;
using Entries = StoreContent::Entries;

namespace {
// In days, about 1.16e-11. At times near 46000 days a double moves in steps of about 0.73e-11, so
// adding this still gives a greater value.
constexpr double Microsecond = 1.0 / (24 * 60 * 60 * 1e6);

/// Days since 30 December 1899 in UTC, always later than the time that it replaces. Fine
/// steps: many changes at once must not run ahead of the other programs' clock.
double TimeAfter(double replaced)
{
    using namespace std::chrono;
    const auto sinceEpoch = duration_cast<microseconds>(system_clock::now().time_since_epoch());
    // 25569 days lie between that day and the epoch of system_clock: a day and a half after the
    // epoch becomes 25570.5.
    const double now = double(sinceEpoch.count()) * Microsecond + 25569;
    return now > replaced ? now : replaced + Microsecond;
}

/// A damaged file is not overwritten: its content may still be of use to somebody.
/// Returns the cause of a failure.
QString KeepAside(const QString &path)
{
    const QString aside = path + u".bad"_s;
    // QFile::rename does not overwrite, so an older .bad file has to go first; only the latest is
    // kept.
    QFile::remove(aside);
    return QFile::rename(path, aside) ? QString() : u"The damaged file could not be renamed."_s;
}

QString InUseText(int number, const QString &text)
{
    return CommonModule::GetLocalizedText(number, text, {{u"%1"_s, AppInfo::ProductName()}});
}
} // namespace

// RecordAt is end() whenever RecordCursor is None, and FieldCursor is None unless a record is
// current. Methods that change the records or fields have to restore both.
struct CDataStore::Private {
    /// A deleted entry leaves its place: the cursor then stands before the one that followed.
    enum class Cursor { None, On, Before };
    /// A record with its name.
    using NamedEntry = Entries::value_type;

    struct Deletion {
        QString Record;
        // Without a value the whole record was deleted.
        std::optional<QString> Field;
        double Time;
    };

    QString Path;
    bool MultiUser = false;
    bool PathChanged = false;
    bool IsDamaged = false; ///< the file could not be loaded
    double SaveTime = 0; ///< of the file last loaded or saved; 0: it has none
    StoreContent Content;
    QList<Deletion> Deletions;

    // Stands after Content, whose records have to exist when this is initialised.
    Entries::iterator RecordAt = Content.Records.end();
    Cursor RecordCursor = Cursor::None;
    // With the cursor Before, the index of the field that followed the deleted one.
    qsizetype FieldAt = 0;
    Cursor FieldCursor = Cursor::None;

    NameOrder Order() const { return Content.Records.key_comp(); }
    const QList<Field> &Fields(const NamedEntry &record) const { return Content.Fields(record.second); }
    NamedEntry *Current() const { return RecordCursor == Cursor::On ? &*RecordAt : nullptr; }
    const Field *CurrentField() const
    {
        const NamedEntry *record = Current();
        return record && FieldCursor == Cursor::On ? &Fields(*record).at(FieldAt) : nullptr;
    }
    FieldPlace Find(const NamedEntry *record, const QString &name) const
    {
        return record ? FindPlace(Fields(*record), name, Order()) : FieldPlace();
    }
    NamedEntry *FindRecord(const QString &name)
    {
        const auto at = Content.Records.find(name);
        return at == Content.Records.end() ? nullptr : &*at;
    }

    void Empty()
    {
        Content.Clear();
        Deletions.clear();
        LeaveRecord();
    }
    void LeaveRecord()
    {
        RecordAt = Content.Records.end();
        RecordCursor = Cursor::None;
        FieldCursor = Cursor::None;
    }
    void MoveTo(Entries::iterator record)
    {
        if (record == Content.Records.end()) {
            LeaveRecord();
            return;
        }
        // Moving to the record that is already current keeps the place among its fields.
        if (RecordCursor != Cursor::On || RecordAt != record)
            FieldCursor = Cursor::None;
        RecordAt = record;
        RecordCursor = Cursor::On;
    }
    void MoveToField(qsizetype index)
    {
        NamedEntry *record = Current();
        // An index outside the list, such as 3 of three fields or the -1 of a failed search, means
        // no current field.
        FieldCursor = record && index >= 0 && index < Fields(*record).size() ? Cursor::On : Cursor::None;
        FieldAt = index;
    }

    void Set(NamedEntry &record, qsizetype index, const QString &value)
    {
        Field &field = Content.FieldsToChange(record.second)[index];
        field.Value = value;
        if (!MultiUser)
            return;
        // Later than the time it replaces, even if another program's clock set that one ahead;
        // otherwise the merge would prefer the old value.
        field.Time = TimeAfter(field.Time);
        field.Changed = true;
        record.second.HasChanges = true;
        record.second.Time = qMax(record.second.Time, field.Time);
    }
    void Insert(NamedEntry &record, qsizetype index, const QString &name, const QString &value = {})
    {
        Content.FieldsToChange(record.second).insert(index, Field{name, {}});
        // The indices behind the new field move up: with FieldAt 2 and an insertion at 1, FieldAt
        // 3 is the same field.
        if (&record == Current() && FieldCursor != Cursor::None && index <= FieldAt)
            ++FieldAt;
        Set(record, index, value);
    }
    // Call before the field is removed: its name and time are needed, and the deletion must be
    // later to win in ApplyDeletions.
    void Remember(NamedEntry &record, const Field &field)
    {
        if (!MultiUser)
            return;
        Deletions.append({record.first, field.Name, TimeAfter(field.Time)});
        record.second.Time = qMax(record.second.Time, Deletions.constLast().Time);
    }
    void Remember(NamedEntry &record)
    {
        if (!MultiUser)
            return;
        double latest = record.second.Time;
        // The deletion must be later than the record's and all its fields' times, or part of the
        // record would survive the merge.
        for (const Field &field : std::as_const(Content.FieldsToChange(record.second)))
            latest = qMax(latest, field.Time);
        Deletions.append({record.first, std::nullopt, TimeAfter(latest)});
    }

    QString SaveLocked(const QString &path);
    QString Write(const QString &path, double replacedSaveTime);
    QString Merge(const QString &path);
    void ApplyDeletions(StoreContent &content) const;
    void ApplyChanges(StoreContent &content) const;
    void Replace(StoreContent &&content);
};

void CDataStore::Private::ApplyDeletions(StoreContent &content) const
{
    for (const Deletion &deletion : Deletions) {
        const auto at = content.Records.find(deletion.Record);
        if (at == content.Records.end())
            continue;
        QList<Field> &fields = content.FieldsToChange(at->second);
        if (deletion.Field) {
            const FieldPlace place = FindPlace(fields, *deletion.Field, Order());
            // A field with time 10.2 falls to a deletion at 10.5; one that another program changed
            // at 10.8 stays.
            if (place.Found && fields.at(place.Index).Time <= deletion.Time)
                fields.removeAt(place.Index);
            continue;
        }
        // Fields changed after the deletion stay and keep the record; an empty record goes unless
        // its own time is later.
        fields.removeIf([&deletion](const Field &field) { return field.Time <= deletion.Time; });
        if (fields.isEmpty() && at->second.Time <= deletion.Time)
            content.Records.erase(at);
    }
}

void CDataStore::Private::ApplyChanges(StoreContent &content) const
{
    for (const auto &[name, own] : Content.Records) {
        if (!own.Added && !own.HasChanges)
            continue;
        const QList<Field> &ownFields = Content.Fields(own);
        // HasChanges stays set when the changed field is deleted afterwards, so the fields
        // themselves decide. Otherwise a record that another program deleted would come back
        // empty.
        const bool hasChanges = own.HasChanges
            && std::any_of(ownFields.cbegin(), ownFields.cend(),
                           [](const Field &field) { return field.Changed; });
        if (!own.Added && !hasChanges)
            continue;
        Entry &record = content.Records.try_emplace(name).first->second;
        record.Time = qMax(record.Time, own.Time);
        // The marks go along so that a save that fails after the merge can be repeated; Write
        // clears them on success.
        record.Added = own.Added;
        record.HasChanges = hasChanges;
        QList<Field> &fields = content.FieldsToChange(record);
        for (const Field &field : ownFields) {
            if (!field.Changed)
                continue;
            // An own value replaces the file's at an equal or later time: 10.5 beats 10.5 and 10.2
            // but not 10.8.
            const FieldPlace place = FindPlace(fields, field.Name, Order());
            if (!place.Found)
                fields.insert(place.Index, field);
            else if (fields.at(place.Index).Time <= field.Time)
                fields[place.Index] = field;
        }
    }
}

/// Takes over the records; the cursors go on by name.
void CDataStore::Private::Replace(StoreContent &&content)
{
    // Cursors and names are copied now, because the assignment below invalidates RecordAt.
    const Cursor recordCursor = RecordCursor;
    const Cursor fieldCursor = FieldCursor;
    const bool atEnd = RecordAt == Content.Records.end();
    const QString recordName = atEnd ? QString() : RecordAt->first;
    const bool inField = Current() && fieldCursor != Cursor::None && FieldAt < Fields(*RecordAt).size();
    const QString fieldName = inField ? Fields(*RecordAt).at(FieldAt).Name : QString();

    Content = std::move(content);
    LeaveRecord();
    if (recordCursor == Cursor::None)
        return;
    // If the named record is gone, this is the next one in order, which suits a cursor that stands
    // Before; a cursor On it is given up below.
    RecordAt = atEnd ? Content.Records.end() : Content.Records.lower_bound(recordName);
    RecordCursor = recordCursor;
    if (recordCursor == Cursor::Before)
        return;
    if (RecordAt == Content.Records.end() || Order().Compare(RecordAt->first, recordName) != 0) {
        LeaveRecord();
        return;
    }
    if (fieldCursor == Cursor::None)
        return;
    const QList<Field> &fields = Fields(*RecordAt);
    // Without a name the cursor stood Before the end of the fields, so it goes to the end of the
    // new list.
    const FieldPlace place =
        inField ? FindPlace(fields, fieldName, Order()) : FieldPlace{fields.size(), true};
    FieldAt = place.Index;
    FieldCursor = fieldCursor == Cursor::On && !place.Found ? Cursor::None : fieldCursor;
}

/// Brings in what other programs saved since. Returns the cause of a failure.
QString CDataStore::Private::Merge(const QString &path)
{
    // A missing file leaves nothing to merge, an unreadable one stops the save with its error, and
    // a foreign one is renamed so that Write can use the path.
    StoreContent content(Order());
    switch (content.Read(path, true)) {
    case StoreContent::ReadResult::Missing:
        return {};
    case StoreContent::ReadResult::Unreadable:
        return content.ReadError;
    case StoreContent::ReadResult::Foreign:
        return KeepAside(path);
    case StoreContent::ReadResult::Good:
        break;
    }
    // Deletions come first: a field deleted and added again can bear an earlier time than its
    // deletion, and would otherwise be removed again.
    ApplyDeletions(content);
    ApplyChanges(content);
    Replace(std::move(content));
    return {};
}

/// Returns the cause of a failure.
QString CDataStore::Private::SaveLocked(const QString &path)
{
    const double stored = MultiUser ? ReadSaveTime(path) : 0;
    QString cause;
    if (!PathChanged && QFile::exists(path)) {
        // Equal times mean nobody saved since: 10.1 loaded and 10.1 stored needs no merge, 10.3
        // stored does. A stored 0 gives no such proof.
        if (MultiUser && (stored == 0 || stored != SaveTime))
            cause = Merge(path);
        else if (!MultiUser && IsDamaged)
            cause = KeepAside(path);
    }
    return cause.isEmpty() ? Write(path, stored) : cause;
}

/// Returns the cause of a failure.
QString CDataStore::Private::Write(const QString &path, double replacedSaveTime)
{
    // Greater than the time in the file, so that other programs see by comparison that it changed.
    const double saveTime = MultiUser ? TimeAfter(replacedSaveTime) : 0;
    SaveFile file(path);
    // The state below changes only after the commit; after a failure the marks, Deletions and
    // SaveTime still describe unsaved work.
    if (!file.open(QIODevice::WriteOnly) || !Content.Write(file, saveTime) || !file.commit())
        return file.errorString();
    SaveTime = saveTime;
    PathChanged = false;
    IsDamaged = false;
    if (!MultiUser)
        return {};
    Deletions.clear();
    for (NamedEntry &record : Content.Records) {
        record.second.Added = false;
        if (!std::exchange(record.second.HasChanges, false))
            continue;
        for (Field &field : Content.FieldsToChange(record.second))
            field.Changed = false;
    }
    return {};
}

CDataStore::CDataStore()
    : d(std::make_unique<Private>())
{
}
CDataStore::~CDataStore() = default;
// The Private object itself stays in place, so its iterators remain valid. A moved-from store has
// none and can only be assigned to or destroyed.
CDataStore::CDataStore(CDataStore &&) noexcept = default;
CDataStore &CDataStore::operator=(CDataStore &&) noexcept = default;

QString CDataStore::FileName() const
{
    return d->Path;
}

void CDataStore::SetFileName(const QString &path)
{
    // Stays set until Load or a successful save, even when the old path is put back.
    d->PathChanged = d->PathChanged || path != d->Path;
    d->Path = path;
}

bool CDataStore::CaseSensitive() const
{
    return d->Order().CaseSensitive;
}

void CDataStore::SetCaseSensitive(bool caseSensitive)
{
    // Drops the loaded records, since the order belongs to their container; hence set it before
    // Load.
    d->Content = StoreContent(NameOrder{caseSensitive});
    d->LeaveRecord();
}

bool CDataStore::Load(bool openForMultiUser)
{
    // Comes first, so that the early exits below leave an empty store.
    d->Empty();
    d->MultiUser = openForMultiUser;
    d->SaveTime = 0;
    d->PathChanged = false;
    d->IsDamaged = false;
    if (d->Path.isEmpty())
        return false;
    const QString path = CommonProcs::NormalizePath(d->Path);
    if (openForMultiUser && !FileLock::WaitUntilFree(FileLock::PathFor(path), FileLock::WhileWritten))
        throw RunTimeError(
            ErrorNumber::PermissionDenied, u"CDataStore.Load"_s,
            InUseText(4700, u"Could not read data file because it was in use by another instance of %1."_s));

    using Result = StoreContent::ReadResult;
    const Result result = d->Content.Read(path, openForMultiUser);
    // Read may rebuild the records, and RecordAt must be their present end().
    d->LeaveRecord();
    d->SaveTime = d->Content.SaveTime;
    // A missing file is not damaged, though Load answers false for it too.
    d->IsDamaged = result == Result::Foreign || result == Result::Unreadable;
    return result == Result::Good;
}

bool CDataStore::Save(bool onlyTryToLockOnceThenFail, bool allowFailWithoutError)
{
    if (d->Path.isEmpty())
        return false;
    for (;;) {
        const QString path = CommonProcs::NormalizePath(d->Path);
        FileLock lock(FileLock::PathFor(path), onlyTryToLockOnceThenFail ? 0 : FileLock::WhileWritten);
        if (!lock.IsHeld()) {
            if (!allowFailWithoutError)
                Questions::Tell(
                    InUseText(4701,
                              u"Could not save data file because it was in use by another instance of %1."_s),
                    AppInfo::ProductName(), Questions::Icon::Warning);
            return false;
        }
        const QString cause = d->SaveLocked(path);
        // Released before the question, so that other programs can go on while the user decides.
        lock.Release();
        if (cause.isEmpty())
            return true;
        if (allowFailWithoutError || !CFile::AskToRetry(path, cause))
            return false;
    }
}

void CDataStore::Clear()
{
    d->Empty();
    d->SaveTime = 0; // no deletion: the next save merges with the file
}

void CDataStore::FirstRecord()
{
    d->MoveTo(d->Content.Records.begin());
}

void CDataStore::NextRecord()
{
    // If B of A, B, C is deleted under the cursor, the cursor stands Before C and this moves to C
    // without skipping it. After the last record the cursor is None, and a further call starts
    // again at the first.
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
    // From Before C, with B deleted, this reaches A. From the first record it leaves the records,
    // and the next call goes to the last.
    d->MoveTo(d->RecordAt == d->Content.Records.begin() ? d->Content.Records.end() : std::prev(d->RecordAt));
}

void CDataStore::LastRecord()
{
    Entries &records = d->Content.Records;
    d->MoveTo(records.empty() ? records.end() : std::prev(records.end()));
}

void CDataStore::FindRecord(const QString &name)
{
    d->MoveTo(d->Content.Records.find(name));
}

bool CDataStore::BadRecord() const
{
    return !d->Current();
}

QString CDataStore::RecordName() const
{
    return d->Current() ? d->Current()->first : QString();
}

int CDataStore::RecordCount() const
{
    return int(d->Content.Records.size());
}

bool CDataStore::AddRecord(const QString &name)
{
    const QString trimmed = TextFunctions::Trim(name);
    if (trimmed.isEmpty()) {
        d->LeaveRecord();
        return false;
    }
    // A record that exists becomes current and keeps its fields; the answer is then false.
    const auto [at, inserted] = d->Content.Records.try_emplace(trimmed);
    if (inserted && d->MultiUser) {
        at->second.Time = TimeAfter(0);
        // Makes ApplyChanges carry over the record even without fields.
        at->second.Added = true;
    }
    d->MoveTo(at);
    return inserted;
}

bool CDataStore::DeleteRecord(const QString &name)
{
    const auto at = d->Content.Records.find(name);
    if (at == d->Content.Records.end())
        return false;
    d->Remember(*at);
    // A cursor Before this record counts too, since the erase would leave RecordAt invalid.
    const bool underCursor = d->RecordCursor != Private::Cursor::None && at == d->RecordAt;
    const auto following = d->Content.Records.erase(at);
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
    // After a deletion FieldAt already names the following field, so adding 1 would skip it.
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
    const FieldPlace place = d->Find(d->Current(), name);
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
    if (d->CurrentField())
        d->Set(*d->Current(), d->FieldAt, value);
}

int CDataStore::FieldCount() const
{
    return d->Current() ? int(d->Fields(*d->Current()).size()) : 0;
}

bool CDataStore::AddField(const QString &name)
{
    const QString trimmed = TextFunctions::Trim(name);
    if (!d->Current() || trimmed.isEmpty()) {
        d->MoveToField(-1);
        return false;
    }
    const FieldPlace place = d->Find(d->Current(), trimmed);
    if (!place.Found)
        d->Insert(*d->Current(), place.Index, trimmed);
    d->MoveToField(place.Index);
    return !place.Found;
}

bool CDataStore::DeleteField(const QString &name)
{
    const FieldPlace place = d->Find(d->Current(), name);
    if (!place.Found)
        return false;
    QList<Field> &fields = d->Content.FieldsToChange(d->Current()->second);
    d->Remember(*d->Current(), fields.at(place.Index));
    fields.removeAt(place.Index);
    if (d->FieldCursor == Private::Cursor::None)
        return true;
    // Deleting field 1 under FieldAt 3 leaves the same field at 2; deleting field 3 itself leaves
    // the cursor Before its successor.
    if (place.Index < d->FieldAt)
        --d->FieldAt;
    else if (place.Index == d->FieldAt)
        d->FieldCursor = Private::Cursor::Before;
    return true;
}

bool CDataStore::DeleteAllFields()
{
    if (FieldCount() == 0)
        return false;
    QList<Field> &fields = d->Content.FieldsToChange(d->Current()->second);
    // Listed one by one, because the record itself stays.
    for (const Field &field : std::as_const(fields))
        d->Remember(*d->Current(), field);
    fields.clear();
    d->FieldCursor = Private::Cursor::None;
    return true;
}

QString CDataStore::GetRecordValue(const QString &field, const QString &defaultText) const
{
    const FieldPlace place = d->Find(d->Current(), field);
    return place.Found ? d->Fields(*d->Current()).at(place.Index).Value : defaultText;
}

bool CDataStore::SetRecordValue(const QString &field, const QString &value)
{
    if (!d->Current() || field.isEmpty())
        return false;
    // The field cursor stays on its field, and the name is used untrimmed, unlike in AddField.
    const FieldPlace place = d->Find(d->Current(), field);
    if (place.Found)
        d->Set(*d->Current(), place.Index, value);
    else
        d->Insert(*d->Current(), place.Index, field, value);
    return true;
}

QString CDataStore::GetValue(const QString &record, const QString &field, const QString &defaultText) const
{
    const Private::NamedEntry *at = d->FindRecord(record);
    const FieldPlace place = d->Find(at, field);
    return place.Found ? d->Fields(*at).at(place.Index).Value : defaultText;
}

bool CDataStore::SetValue(const QString &record, const QString &field, const QString &value)
{
    // Unlike SetRecordValue this adds nothing: a missing record or field gives false.
    Private::NamedEntry *at = d->FindRecord(record);
    const FieldPlace place = d->Find(at, field);
    if (place.Found)
        d->Set(*at, place.Index, value);
    return place.Found;
}
