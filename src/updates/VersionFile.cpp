#include "updates/VersionFile.h"

#include "platform/AppInfo.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/TextFunctions.h"

#include <QHash>
#include <QLocale>

using namespace Qt::StringLiterals;
using CommonModule::UpperCaseText;

namespace {
constexpr VersionNumber One = 10000;

template <class Type> using Keys = QHash<QString, Type UpdateEntry::*>;

const Keys<VersionNumber> VersionKeys{
    {u"VERSION"_s, &UpdateEntry::Version},
    {u"PRIORTOVERSION"_s, &UpdateEntry::PriorToVersion},
};
const Keys<bool> TruthKeys{
    {u"FILELENGTHCHECK"_s, &UpdateEntry::FileLengthCheck},
    {u"COMPRESSED"_s, &UpdateEntry::Compressed},
    {u"EXECUTE"_s, &UpdateEntry::Execute},
};
const Keys<int> NumberKeys{
    {u"MINFILESIZE"_s, &UpdateEntry::MinFileSize},
    {u"TIMEOUT"_s, &UpdateEntry::Timeout},
    {u"RETRYCOUNT"_s, &UpdateEntry::RetryCount},
    {u"EXEFILESIZE"_s, &UpdateEntry::ExeFileSize},
    {u"EXPIREDAYS"_s, &UpdateEntry::ExpireDays},
    {u"DAYSBETWEENBULLETINS"_s, &UpdateEntry::DaysBetweenBulletins},
};
const Keys<QString> TextKeys{
    {u"FILEURL2"_s, &UpdateEntry::FileUrl},
    {u"ERRORMSG"_s, &UpdateEntry::ErrorMsg},
    {u"UPDATEPROMPT"_s, &UpdateEntry::UpdatePrompt},
    {u"EXITPROMPT"_s, &UpdateEntry::ExitPrompt},
    {u"EXEUPDATEPROMPT"_s, &UpdateEntry::ExeUpdatePrompt},
    {u"MSG"_s, &UpdateEntry::Msg},
    {u"DATA"_s, &UpdateEntry::Data},
    {u"PRIORTODATE"_s, &UpdateEntry::PriorToDate},
};

void SetValue(UpdateEntry &entry, const QString &key, const QString &value)
{
    if (const auto version = VersionKeys.value(key))
        entry.*version = Versions::FromText(value);
    else if (const auto truth = TruthKeys.value(key))
        entry.*truth = CommonProcs::TextToBoolean(value);
    else if (const auto number = NumberKeys.value(key))
        entry.*number = TextFunctions::LeadingInt(value);
    else if (const auto text = TextKeys.value(key))
        entry.*text = value;
    else if (key == "INSTALLEXEURL"_L1)
        entry.InstallExeUrls.append(value);
    else if (key == "FILEURL"_L1 && entry.FileUrl.isEmpty())
        entry.FileUrl = value;
}

/// Whether the text begins with the mark and a colon; they are taken off.
bool ParseSpecial(QString &text, QStringView sSpecial)
{
    if (!text.contains(u':') || UpperCaseText(text.section(u':', 0, 0).trimmed()) != sSpecial)
        return false;
    text = text.section(u':', 1).trimmed();
    return true;
}

void ExpandUpdateMacros(QString &text, const UpdateEntry &entry)
{
    using TextFunctions::BooleanText;
    // Two of them do end in a parenthesis.
    const CommonProcs::Replacement macros[] = {
        {u"{@VERSION}"_s, Versions::ToText(entry.Version)},
        {u"{@FILEURL}"_s, entry.FileUrl},
        {u"{@BROWSEFILEURL}"_s, BooleanText(entry.BrowseFileUrl)},
        {u"{@FILELENGTHCHECK}"_s, BooleanText(entry.FileLengthCheck)},
        {u"{@MINFILESIZE)"_s, QString::number(entry.MinFileSize)},
        {u"{@TIMEOUT}"_s, QString::number(entry.Timeout)},
        {u"{@RETRYCOUNT)"_s, QString::number(entry.RetryCount)},
        {u"{@EXECUTE}"_s, BooleanText(entry.Execute)},
        {u"{@BROWSEMSG}"_s, BooleanText(entry.BrowseMsg)},
        {u"{@DATA}"_s, entry.Data},
        {u"{@CRLF}"_s, u"\r\n"_s},
    };
    for (const auto &[macro, value] : macros)
        text.replace(macro, value);
}
} // namespace

VersionNumber Versions::FromNumber(double number)
{
    constexpr double Highest = 1e11; // up to here a double holds every ten-thousandth
    return qRound64(qBound(-Highest, number, Highest) * One);
}

VersionNumber Versions::FromText(const QString &text)
{
    return FromNumber(TextFunctions::Val(text));
}

QString Versions::ToText(VersionNumber version)
{
    return QString::number(double(version) / One, 'f', QLocale::FloatingPointShortest)
        .replace(u'.', QLocale().decimalPoint());
}

VersionNumber Versions::OfProgram()
{
    return (AppInfo::Major() * One + AppInfo::Minor()) * One + AppInfo::Revision();
}

UpdateEntry UpdateEntry::ParseVerText(const QString &sText, const QString &defaultFileUrl)
{
    UpdateEntry entry;
    bool reading = true;
    for (const QString &rawLine : sText.split(u'\n')) {
        const QString line = rawLine.trimmed();
        if (line.startsWith(u'[') && line.endsWith(u']'))
            reading = UpperCaseText(line.mid(1, line.size() - 2).trimmed()) == "ALL"_L1;
        else if (reading && line.contains(u'=')) // a comment's "'" makes its key an unknown one
            SetValue(entry, UpperCaseText(line.section(u'=', 0, 0).trimmed()),
                     line.section(u'=', 1).trimmed());
    }
    if (entry.FileUrl.isEmpty())
        entry.FileUrl = defaultFileUrl;
    entry.BrowseFileUrl = ParseSpecial(entry.FileUrl, u"@BROWSE");
    entry.BrowseMsg = ParseSpecial(entry.Msg, u"@BROWSE");
    for (QString *text : {&entry.UpdatePrompt, &entry.ExitPrompt, &entry.ExeUpdatePrompt, &entry.Msg})
        ExpandUpdateMacros(*text, entry);
    return entry;
}

bool UpdateEntry::Applies() const
{
    return (PriorToVersion <= 0 || Versions::OfProgram() < PriorToVersion)
        && (PriorToDate.isEmpty() || Dates::Today() < CommonProcs::TextToDate(PriorToDate));
}

VersionFile::VersionFile(const QString &text)
{
    QString unread; // what stands before the first entry, and entries whose name was there before
    QString *entry = &unread;
    for (const QString &rawLine : text.split(u'\n')) {
        const QString line = rawLine.trimmed();
        if (line.startsWith(u'$')) {
            const QString name = UpperCaseText(line.mid(1).trimmed());
            entry = m_entries.contains(name) ? &unread : &m_entries[name];
        } else {
            *entry += line + u'\n';
        }
    }
}

std::optional<UpdateEntry> VersionFile::Entry(const QString &name, const QString &defaultFileUrl) const
{
    const auto text = m_entries.constFind(UpperCaseText(name));
    if (text == m_entries.cend())
        return std::nullopt;
    return UpdateEntry::ParseVerText(*text, defaultFileUrl);
}
