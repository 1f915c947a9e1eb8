#include "platform/Profile.h"

#include "platform/AppInfo.h"
#include "platform/CommonProcs.h"
#include "platform/FileLock.h"
#include "platform/TextFunctions.h"

#include <QFile>

using namespace Qt::StringLiterals;
using TextFunctions::SameText;

namespace {

bool IsSection(QStringView line)
{
    return line.startsWith(u'[') && line.endsWith(u']');
}

QStringView SectionName(QStringView line)
{
    return line.mid(1, line.size() - 2).trimmed();
}

/// The key of a "key=value" line; null for any other line.
QStringView KeyName(QStringView line)
{
    const qsizetype equals = line.indexOf(u'=');
    return equals < 0 || line.startsWith(u';') ? QStringView() : line.left(equals).trimmed();
}

QString ValueOf(QStringView line)
{
    QStringView value = line.mid(line.indexOf(u'=') + 1).trimmed();
    if (value.size() >= 2 && value.startsWith(u'"') && value.endsWith(u'"'))
        value = value.mid(1, value.size() - 2);
    return value.toString();
}

QString LineOf(const QString &key, QString value)
{
    value.replace(u"\r\n"_s, u" "_s).replace(u'\r', u' ').replace(u'\n', u' ');
    const auto needsQuotes = [](QChar end) { return end.isSpace() || end == u'"'; };
    if (!value.isEmpty() && (needsQuotes(value.front()) || needsQuotes(value.back())))
        value = u'"' + value + u'"';
    return key + u'=' + value;
}

} // namespace

Profile::Profile(const QString &path, int codePage)
    : m_path(CommonProcs::NormalizePath(path))
    , m_codePage(codePage)
{
    QFile file(m_path);
    if (file.open(QIODevice::ReadOnly))
        m_text = Localisation::BytesToText(file.readAll(), codePage);
    else if (file.exists())
        throw RunTimeError(ErrorNumber::PathFileAccess, u"CommonProcs"_s,
                           u"Cannot read %1: %2"_s.arg(m_path, file.errorString()));
    m_lines = m_text.split(u'\n');
    if (m_lines.last().isEmpty())
        m_lines.removeLast();
    for (QString &line : m_lines)
        line = line.trimmed();
}

qsizetype Profile::SectionStart(const QString &section) const
{
    for (qsizetype i = 0; i < m_lines.size(); ++i) {
        if (IsSection(m_lines.at(i)) && SameText(SectionName(m_lines.at(i)), section))
            return i + 1;
    }
    return 0;
}

qsizetype Profile::SectionEnd(qsizetype start) const
{
    while (start < m_lines.size() && !IsSection(m_lines.at(start)))
        ++start;
    return start;
}

qsizetype Profile::KeyLine(const QString &section, const QString &key) const
{
    const qsizetype start = SectionStart(section);
    if (start == 0)
        return -1;
    for (qsizetype i = start; i < m_lines.size() && !IsSection(m_lines.at(i)); ++i) {
        const QStringView name = KeyName(m_lines.at(i));
        if (!name.isNull() && SameText(name, key))
            return i;
    }
    return -1;
}

void Profile::RemoveSection(const QString &section)
{
    if (const qsizetype start = SectionStart(section))
        m_lines.remove(start - 1, SectionEnd(start) - start + 1);
}

void Profile::RemoveKey(const QString &section, const QString &key)
{
    if (const qsizetype line = KeyLine(section, key); line >= 0)
        m_lines.removeAt(line);
}

void Profile::Set(const QString &section, const QString &key, const QString &value)
{
    if (const qsizetype line = KeyLine(section, key); line >= 0) {
        m_lines[line] = LineOf(key, value);
        return;
    }
    qsizetype start = SectionStart(section);
    if (start == 0) {
        m_lines.append(u'[' + section + u']');
        start = m_lines.size();
    }
    qsizetype end = SectionEnd(start);
    while (end > start && m_lines.at(end - 1).isEmpty())
        --end;
    m_lines.insert(end, LineOf(key, value));
}

void Profile::KeepPrivate(const QString &path)
{
    constexpr auto ownerOnly = QFile::ReadOwner | QFile::WriteOwner;
    QFile file(CommonProcs::NormalizePath(path));
    if (!file.open(QIODevice::WriteOnly | QIODevice::NewOnly, ownerOnly))
        file.setPermissions(ownerOnly);
}

void Profile::Save() const
{
    const QString text = m_lines.isEmpty() ? QString() : m_lines.join(u'\n') + u'\n';
    if (text == m_text)
        return;
    if (m_path == CommonProcs::NormalizePath(AppInfo::SettingsFile()))
        KeepPrivate(m_path);
    if (const QString cause = CommonProcs::ReplaceFile(m_path, Localisation::TextToBytes(text, m_codePage));
        !cause.isEmpty())
        throw RunTimeError(ErrorNumber::DeviceError, u"CommonProcs.WriteProfileString"_s,
                           u"Cannot write %1: %2"_s.arg(m_path, cause));
}

void Profile::Change(const QString &path, const std::function<void(Profile &)> &change, int codePage)
{
    const QString file = CommonProcs::NormalizePath(path);
    CommonProcs::CreateFolderPath(file, true);
    const FileLock lock(FileLock::PathFor(file), FileLock::WhileWritten);
    if (!lock.IsHeld())
        throw RunTimeError(ErrorNumber::PermissionDenied, u"CommonProcs.WriteProfileString"_s,
                           u"%1 is in use by another program."_s.arg(path));
    Profile profile(file, codePage);
    change(profile);
    profile.Save();
}

QString Profile::Get(const QString &section, const QString &key, const QString &defaultText) const
{
    const qsizetype line = KeyLine(section, key);
    return line < 0 ? defaultText : ValueOf(m_lines.at(line));
}

QStringList Profile::Sections() const
{
    QStringList sections;
    for (const QString &line : m_lines) {
        if (IsSection(line))
            sections.append(SectionName(line).toString());
    }
    return sections;
}

QStringList Profile::Keys(const QString &section) const
{
    QStringList keys;
    const qsizetype start = SectionStart(section);
    const qsizetype end = start == 0 ? 0 : SectionEnd(start);
    for (qsizetype i = start; i < end; ++i) {
        const QStringView key = KeyName(m_lines.at(i));
        if (!key.isNull())
            keys.append(key.toString());
    }
    return keys;
}
