#include "keywords/KeywordLists.h"

#include "platform/AppInfo.h"
#include "platform/CommonProcs.h"
#include "platform/DateValue.h"
#include "platform/RunTimeError.h"
#include "platform/SystemSettings.h"
#include "platform/TextFunctions.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {
const QString NamesKey = u"KeywordLists"_s;

QString KeywordsKey(const QString &name)
{
    return name + "_Keywords"_L1;
}

QString SourceKey(const QString &name)
{
    return name + "_Source"_L1;
}

QString ModifiedKey(const QString &name)
{
    return name + "_Modified"_L1;
}
} // namespace

KeywordLists::KeywordLists()
{
    Load();
}

void KeywordLists::Load()
{
    const QString path = CommonProcs::PathJoin(AppInfo::UserDataFolder(), u"KeywordLists.dat"_s);
    if (!m_file.Load(path, SystemSettings::ProtectedDataPassPhrase()) && CommonProcs::FileExists(path))
        throw RunTimeError(
            ErrorNumber::PathFileAccess, u"KeywordLists"_s,
            u"The saved keyword lists cannot be read. The file %1 was left as it is."_s.arg(path));
}

QStringList KeywordLists::Names() const
{
    return m_file.GetText(NamesKey).split(u"\r\n"_s, Qt::SkipEmptyParts);
}

bool KeywordLists::Has(const QString &name) const
{
    const QStringList names = Names();
    return std::any_of(names.begin(), names.end(),
                       [&](const QString &stored) { return TextFunctions::SameText(stored, name); });
}

QString KeywordLists::Keywords(const QString &name) const
{
    return m_file.GetText(KeywordsKey(name));
}

int KeywordLists::Source(const QString &name) const
{
    return TextFunctions::LeadingInt(m_file.GetText(SourceKey(name)));
}

double KeywordLists::Modified(const QString &name) const
{
    const QVariant date = m_file.GetValue(ModifiedKey(name));
    return date.canConvert<DateValue>() ? date.value<DateValue>().Days : Dates::Now();
}

void KeywordLists::Save(const QString &name, const QString &keywords, int source)
{
    Load(); // a file that cannot be read is not overwritten
    m_file.Change([&] {
        if (!Has(name))
            m_file.SetValue(NamesKey, m_file.GetText(NamesKey) + u"\r\n"_s + name);
        m_file.SetValue(SourceKey(name), source);
        m_file.SetValue(ModifiedKey(name), QVariant::fromValue(DateValue{Dates::Now()}));
        m_file.SetValue(KeywordsKey(name), keywords);
    });
}

void KeywordLists::Delete(const QString &name)
{
    Load();
    m_file.Change([&] {
        m_file.DeleteValue(SourceKey(name));
        m_file.DeleteValue(ModifiedKey(name));
        m_file.DeleteValue(KeywordsKey(name));
        QString names;
        for (const QString &stored : Names())
            if (stored != name)
                names += u"\r\n"_s + stored;
        m_file.SetValue(NamesKey, names);
    });
}
