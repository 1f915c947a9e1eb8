#include "platform/CommonProcs.h"

#include "platform/AppInfo.h"
#include "platform/FileLock.h"
#include "platform/TextFunctions.h"

#include <QFile>

using namespace Qt::StringLiterals;
using TextFunctions::SameText;

namespace {

const auto ConnectionSection = u"ConnectionSettings"_s;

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

/// The lines of an INI file; whatever is no setting stays as it is.
class Profile {
public:
    explicit Profile(const QString &path)
        : m_path(CommonProcs::NormalizePath(path))
    {
        QFile file(m_path);
        if (file.open(QIODevice::ReadOnly))
            m_text = QString::fromUtf8(file.readAll());
        else if (file.exists())
            throw RunTimeError(ErrorNumber::PathFileAccess, u"CommonProcs"_s,
                               u"Cannot read %1: %2"_s.arg(m_path, file.errorString()));
        m_lines = m_text.split(u'\n');
        if (m_lines.last().isEmpty())
            m_lines.removeLast();
        for (QString &line : m_lines)
            line = line.trimmed();
    }

    const QStringList &Lines() const { return m_lines; }

    /// The line behind the section's head, 0 without the section.
    qsizetype SectionStart(const QString &section) const
    {
        for (qsizetype i = 0; i < m_lines.size(); ++i) {
            if (IsSection(m_lines.at(i)) && SameText(SectionName(m_lines.at(i)), section))
                return i + 1;
        }
        return 0;
    }
    qsizetype SectionEnd(qsizetype start) const
    {
        while (start < m_lines.size() && !IsSection(m_lines.at(start)))
            ++start;
        return start;
    }
    /// The key's line, -1 without it.
    qsizetype KeyLine(const QString &section, const QString &key) const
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

    void RemoveSection(const QString &section)
    {
        if (const qsizetype start = SectionStart(section))
            m_lines.remove(start - 1, SectionEnd(start) - start + 1);
    }
    void RemoveKey(const QString &section, const QString &key)
    {
        if (const qsizetype line = KeyLine(section, key); line >= 0)
            m_lines.removeAt(line);
    }
    void Set(const QString &section, const QString &key, const QString &value)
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

    void Save() const
    {
        const QString text = m_lines.isEmpty() ? QString() : m_lines.join(u'\n') + u'\n';
        if (text == m_text)
            return;
        if (const QString cause = CommonProcs::ReplaceFile(m_path, text.toUtf8()); !cause.isEmpty())
            throw RunTimeError(ErrorNumber::DeviceError, u"CommonProcs.WriteProfileString"_s,
                               u"Cannot write %1: %2"_s.arg(m_path, cause));
    }

private:
    QString m_path;
    QString m_text;
    QStringList m_lines;
};

} // namespace

namespace CommonProcs {

QString GetProfileString(const QString &file, const QString &section, const QString &key,
                         const QString &defaultText)
{
    const Profile profile(file);
    const qsizetype line = profile.KeyLine(section, key);
    return line < 0 ? defaultText : ValueOf(profile.Lines().at(line));
}

void WriteProfileString(const QString &file, const QString &section, const std::optional<QString> &key,
                        const std::optional<QString> &value)
{
    const QString path = NormalizePath(file);
    CreateFolderPath(path, true);
    const FileLock lock(FileLock::PathFor(path), FileLock::WhileWritten);
    if (!lock.IsHeld())
        throw RunTimeError(ErrorNumber::PermissionDenied, u"CommonProcs.WriteProfileString"_s,
                           u"%1 is in use by another program."_s.arg(file));
    Profile profile(path);
    if (!key)
        profile.RemoveSection(section);
    else if (!value)
        profile.RemoveKey(section, *key);
    else
        profile.Set(section, *key, *value);
    profile.Save();
}

QStringList ProfileSections(const QString &file)
{
    QStringList sections;
    const Profile profile(file);
    for (const QString &line : profile.Lines()) {
        if (IsSection(line))
            sections.append(SectionName(line).toString());
    }
    return sections;
}

QStringList ProfileKeys(const QString &file, const QString &section)
{
    QStringList keys;
    const Profile profile(file);
    const qsizetype start = profile.SectionStart(section);
    if (start == 0)
        return keys;
    for (qsizetype i = start; i < profile.SectionEnd(start); ++i) {
        const QStringView key = KeyName(profile.Lines().at(i));
        if (!key.isNull())
            keys.append(key.toString());
    }
    return keys;
}

QString GetConnectionSetting(const QString &key, const QString &defaultText)
{
    return GetProfileString(AppInfo::SettingsFile(), ConnectionSection, key, defaultText);
}

void SetConnectionSetting(const QString &key, const QString &value)
{
    WriteProfileString(AppInfo::SettingsFile(), ConnectionSection, key, value);
}

QString GetDefaultSmtpServer()
{
    return {};
}

} // namespace CommonProcs
