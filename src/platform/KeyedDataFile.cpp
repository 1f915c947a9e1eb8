#include "platform/KeyedDataFile.h"

#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/DateValue.h"
#include "platform/FileLock.h"
#include "platform/RunTimeError.h"
#include "platform/StoredBytes.h"
#include "platform/TextCipher.h"
#include "platform/TextFunctions.h"

#include <QFile>
#include <QScopedValueRollback>

#include <bit>
#include <limits>

using namespace Qt::StringLiterals;
using StoredBytes::AppendNumber;
using StoredBytes::AppendText;

namespace {

constexpr QByteArrayView ProtectedMark("KVP1");

enum ValueType : quint16 {
    Empty = 0,
    Null = 1,
    Int16 = 2,
    Int32 = 3,
    Single = 4,
    Double = 5,
    Date = 7,
    Text = 8,
    Boolean = 11
};

/// Takes numbers and texts from the bytes; false where they end too early.
class Reader {
public:
    explicit Reader(const QByteArray &bytes)
        : m_at(bytes.constData())
        , m_end(m_at + bytes.size())
    {
    }

    template <class Number> bool Take(Number &number) { return StoredBytes::TakeNumber(m_at, m_end, number); }
    bool TakeText(QString &text)
    {
        QByteArrayView bytes;
        const bool taken = StoredBytes::TakeBytes(m_at, m_end, bytes);
        text = StoredBytes::ToText(bytes);
        return taken;
    }
    bool TakeValue(QVariant &value)
    {
        quint16 type = 0;
        return Take(type) && TakeValue(type, value);
    }

private:
    template <class Number> bool TakeNumber(QVariant &value)
    {
        Number number = {};
        const bool taken = Take(number);
        value = QVariant::fromValue(number);
        return taken;
    }
    bool TakeValue(quint16 type, QVariant &value)
    {
        QString text;
        qint16 flag = 0;
        double days = 0;
        switch (type) {
        case Empty:
        case Null:
            value = QVariant();
            return true;
        case Int16:
            return TakeNumber<qint16>(value);
        case Int32:
            return TakeNumber<int>(value);
        case Single:
            return TakeNumber<float>(value);
        case Double:
            return TakeNumber<double>(value);
        case Date:
            if (!Take(days))
                return false;
            value = QVariant::fromValue(DateValue{Dates::ToDate(days).isValid() ? days : 0});
            return true;
        case Text:
            if (!TakeText(text))
                return false;
            value = text;
            return true;
        case Boolean:
            if (!Take(flag))
                return false;
            value = flag != 0;
            return true;
        default:
            return false;
        }
    }

    const char *m_at;
    const char *const m_end;
};

void PutValue(QByteArray &bytes, const QVariant &value)
{
    const auto put = [&bytes](ValueType type, auto number) {
        AppendNumber(bytes, quint16(type));
        AppendNumber(bytes, number);
    };
    if (!value.isValid())
        return AppendNumber(bytes, quint16(Empty));
    if (value.metaType() == QMetaType::fromType<DateValue>())
        return put(Date, value.value<DateValue>().Days);
    switch (value.typeId()) {
    case QMetaType::Short:
        return put(Int16, value.value<qint16>());
    case QMetaType::Int:
        return put(Int32, value.toInt());
    case QMetaType::Float:
        return put(Single, value.toFloat());
    case QMetaType::Double:
        return put(Double, value.toDouble());
    case QMetaType::Bool:
        return put(Boolean, qint16(value.toBool() ? -1 : 0));
    default:
        AppendNumber(bytes, quint16(Text));
        AppendText(bytes, value.toString());
    }
}

/// The value as one of the kinds that the file knows.
QVariant Storable(const QVariant &value)
{
    if (!value.isValid() || value.metaType() == QMetaType::fromType<DateValue>())
        return value;
    switch (value.typeId()) {
    case QMetaType::Short:
    case QMetaType::Int:
    case QMetaType::Float:
    case QMetaType::Double:
    case QMetaType::Bool:
    case QMetaType::QString:
        return value;
    case QMetaType::UInt:
    case QMetaType::Long:
    case QMetaType::ULong:
    case QMetaType::LongLong:
    case QMetaType::ULongLong: {
        const double number = value.toDouble();
        if (std::abs(number) <= std::numeric_limits<int>::max())
            return int(number);
        return number;
    }
    default:
        if (!value.canConvert<QString>())
            throw RunTimeError(ErrorNumber::TypeMismatch, u"KeyedDataFile.SetValue"_s,
                               u"A value of this kind cannot be stored."_s);
        return value.toString();
    }
}

} // namespace

std::optional<KeyedDataFile::Values> KeyedDataFile::Read(const QString &path, const QString &passPhrase)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        return std::nullopt;
    QByteArray bytes = file.readAll();
    if (bytes.startsWith(ProtectedMark) != !passPhrase.isEmpty())
        return std::nullopt;
    if (!passPhrase.isEmpty())
        bytes = TextCipher::DecryptBytes(bytes.sliced(ProtectedMark.size()), passPhrase);

    Reader reader(bytes);
    qint16 shortCount = 0;
    if (!reader.Take(shortCount))
        return std::nullopt;
    qint32 count = shortCount;
    if ((shortCount == -1 && !reader.Take(count)) || count < 0)
        return std::nullopt;
    Values values;
    for (; count > 0; --count) {
        Value value;
        if (!reader.TakeText(value.Key) || !reader.TakeValue(value.Content))
            return std::nullopt;
        values.insert(CommonModule::UpperCaseText(value.Key), value);
    }
    return values;
}

bool KeyedDataFile::Load(const QString &path, const QString &passPhrase)
{
    m_path = CommonProcs::NormalizePath(path);
    m_passPhrase = passPhrase;
    m_changed.clear();
    const std::optional<Values> values = Read(m_path, passPhrase);
    m_values = values.value_or(Values());
    return values.has_value();
}

void KeyedDataFile::Write(const QString &path, const QString &passPhrase)
{
    QByteArray bytes;
    if (m_values.size() <= std::numeric_limits<qint16>::max()) {
        AppendNumber(bytes, qint16(m_values.size()));
    } else {
        AppendNumber(bytes, qint16(-1));
        AppendNumber(bytes, qint32(m_values.size()));
    }
    for (const Value &value : std::as_const(m_values)) {
        AppendText(bytes, value.Key);
        PutValue(bytes, value.Content);
    }
    if (!passPhrase.isEmpty())
        bytes = ProtectedMark.toByteArray() + TextCipher::EncryptBytes(bytes, passPhrase);

    if (const QString cause = CommonProcs::ReplaceFile(path, bytes); !cause.isEmpty())
        throw RunTimeError(ErrorNumber::DeviceError, u"KeyedDataFile.Save"_s,
                           u"Cannot write %1: %2"_s.arg(path, cause));
    if (path == m_path)
        m_changed.clear();
}

void KeyedDataFile::Merge(Values stored)
{
    for (const QString &key : std::as_const(m_changed)) {
        if (const auto own = m_values.constFind(key); own != m_values.constEnd())
            stored.insert(key, *own);
        else
            stored.remove(key);
    }
    m_values = std::move(stored);
}

void KeyedDataFile::Change(const std::function<void()> &change)
{
    if (m_path.isEmpty() || m_changing)
        return change();
    const FileLock lock(FileLock::PathFor(m_path), FileLock::WhileWritten);
    if (!lock.IsHeld())
        throw RunTimeError(ErrorNumber::PermissionDenied, u"KeyedDataFile.Save"_s,
                           u"%1 is in use by another program."_s.arg(m_path));
    // What cannot be read has nothing to keep.
    if (std::optional<Values> stored = Read(m_path, m_passPhrase))
        Merge(*std::move(stored));
    {
        const QScopedValueRollback changing(m_changing, true);
        change();
    }
    Write(m_path, m_passPhrase);
}

void KeyedDataFile::Save(const QString &path, const QString &passPhrase)
{
    if (path.isEmpty() && passPhrase.isEmpty() && !m_path.isEmpty())
        return Change([] {});
    const QString target = path.isEmpty() ? m_path : CommonProcs::NormalizePath(path);
    Write(target, passPhrase);
    if (m_path.isEmpty()) {
        m_path = target;
        m_passPhrase = passPhrase;
        m_changed.clear();
    }
}

QVariant KeyedDataFile::GetValue(const QString &key, const QVariant &defaultValue) const
{
    const auto value = m_values.constFind(CommonModule::UpperCaseText(key));
    return value == m_values.constEnd() ? defaultValue : value->Content;
}

QString KeyedDataFile::GetText(const QString &key, const QString &defaultText) const
{
    const QVariant value = GetValue(key, defaultText);
    if (value.typeId() == QMetaType::Bool)
        return TextFunctions::BooleanText(value.toBool());
    if (value.metaType() == QMetaType::fromType<DateValue>())
        return CommonProcs::DateToText(value.value<DateValue>().Days, true);
    return value.toString();
}

bool KeyedDataFile::HasValue(const QString &key) const
{
    return m_values.contains(CommonModule::UpperCaseText(key));
}

void KeyedDataFile::SetValue(const QString &key, const QVariant &value, bool saveNow)
{
    const QVariant content = Storable(value);
    Value &entry = m_values[CommonModule::UpperCaseText(key)];
    if (entry.Key.isEmpty())
        entry.Key = key;
    if (entry.Content != content || entry.Content.metaType() != content.metaType() || !content.isValid()) {
        entry.Content = content;
        m_changed.insert(CommonModule::UpperCaseText(key));
    }
    if (saveNow && !m_path.isEmpty())
        Save();
}

void KeyedDataFile::DeleteValue(const QString &key)
{
    const QString upperKey = CommonModule::UpperCaseText(key);
    if (m_values.remove(upperKey) > 0)
        m_changed.insert(upperKey);
}

void KeyedDataFile::Clear()
{
    for (const QString &key : m_values.keys())
        m_changed.insert(key);
    m_values.clear();
}

QStringList KeyedDataFile::Keys() const
{
    QStringList keys;
    for (const Value &value : m_values)
        keys.append(value.Key);
    return keys;
}
