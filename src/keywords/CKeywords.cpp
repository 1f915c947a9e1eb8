#include "keywords/CKeywords.h"

#include "core/modRankora.h"
#include "engines/DomainTexts.h"
#include "platform/AppInfo.h"
#include "platform/CommonProcs.h"
#include "platform/ConnectHandler.h"
#include "platform/RunTimeError.h"
#include "platform/TextFunctions.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {
const QString EngineSeparator = u"{@}"_s;

QStringList SplitEngineList(const QString &engines)
{
    return engines.isEmpty() ? QStringList() : engines.split(EngineSeparator);
}

qsizetype IndexOfEngine(const QStringList &engines, const QString &engine)
{
    const auto found = std::find_if(engines.begin(), engines.end(), [&](const QString &listed) {
        return TextFunctions::SameText(listed, engine);
    });
    return found == engines.end() ? -1 : found - engines.begin();
}

bool IsEngineInList(const QString &engines, const QString &engine)
{
    return IndexOfEngine(SplitEngineList(engines), engine) >= 0;
}
} // namespace

CKeywords::~CKeywords()
{
    Handlers::Guard([this] { Save(); });
}

QString CKeywords::GetFileName(const QString &domain)
{
    QString site = MissionModule::GETROOTDOMAIN(domain);
    while (site.endsWith(u'/'))
        site.chop(1);
    return AppInfo::InProgramFolder("Keyword-"_L1 + modRankora::MakeSafeFileName(site) + ".dat"_L1);
}

void CKeywords::SetDomain(const QString &domain)
{
    m_domain = TextFunctions::Trim(domain);
    const QString path = GetFileName(m_domain);
    if (TextFunctions::SameText(path, m_store.FileName()))
        return;
    Save();
    m_store.SetFileName(path);
    m_store.Clear();
    try {
        m_store.Load(true);
    } catch (const RunTimeError &error) {
        FailSafe::ReportError(error); // another program writes the file: saving merges with it
    }
}

void CKeywords::Save()
{
    if (std::exchange(m_modified, false))
        m_store.Save();
}

void CKeywords::AddKeyword(const QString &keyword, const QString &page, const QString &engine)
{
    const bool newKeyword = m_store.AddRecord(keyword);
    const bool newPage = m_store.AddField(page);
    const bool newEngine = AddEngineToPage(engine);
    m_modified |= newKeyword || newPage || newEngine;
}

bool CKeywords::AddEngineToPage(const QString &engine)
{
    const QString engines = m_store.FieldValue();
    if (IsEngineInList(engines, engine))
        return false;
    m_store.SetFieldValue(engines.isEmpty() ? engine : engines + EngineSeparator + engine);
    return true;
}

void CKeywords::DeleteKeyword(const QString &keyword, const QString &page, const QString &engine)
{
    m_store.FindRecord(keyword);
    if (m_store.BadRecord())
        return;
    m_store.FindField(page);
    if (m_store.BadField() || engine.isEmpty())
        return;
    QStringList engines = SplitEngineList(m_store.FieldValue());
    const qsizetype index = IndexOfEngine(engines, engine);
    if (index < 0)
        return;
    engines.removeAt(index);
    if (!engines.isEmpty())
        m_store.SetFieldValue(engines.join(EngineSeparator));
    else if (m_store.FieldCount() > 1)
        m_store.DeleteField(page);
    else
        m_store.DeleteRecord(keyword);
    m_modified = true;
}

QStringList CKeywords::GetPageList(const QString &keyword, const QString &engine)
{
    QStringList pages;
    m_store.FindRecord(keyword);
    if (m_store.BadRecord())
        return pages;
    for (m_store.FirstField(); !m_store.BadField(); m_store.NextField())
        if (engine.isEmpty() || IsEngineInList(m_store.FieldValue(), engine))
            pages += m_store.FieldName();
    return pages;
}

QStringList CKeywords::GetKeywordList(const QString &page, const QString &engine)
{
    QStringList keywords;
    for (m_store.FirstRecord(); !m_store.BadRecord(); m_store.NextRecord()) {
        m_store.FindField(page);
        if (!m_store.BadField() && (engine.isEmpty() || IsEngineInList(m_store.FieldValue(), engine)))
            keywords += m_store.RecordName();
    }
    return keywords;
}
