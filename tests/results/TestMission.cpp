#include "TestMission.h"

#include "core/GlobalModule.h"
#include "engines/PageContent.h"
#include "engines/URLModule.h"
#include "platform/AppInfo.h"
#include "platform/CommonProcs.h"
#include "results/ResultsHistory.h"
#include "support/SampleEngine.h"

#include <QDir>
#include <QTest>

using namespace Qt::StringLiterals;

TestMission::TestMission(const TestHome &home)
{
    GlobalModule::MissionRecords.clear();
    GlobalModule::MissionRecords.push_back(std::make_unique<MissionDataType>());
    Record().MissionID = 3;
    Record().OutputPath = home.File(u"results"_s);
    Record().SearchMatches = 30;
    QDir(Record().OutputPath).removeRecursively();
    QDir().mkpath(Record().OutputPath);
}

void TestMission::StartRun(double now)
{
    ResultsHistory::BeginRun(Record(), now);
    ClearSearches();
}

SearchJob TestMission::AddSearch(const QString &engine, const QString &keyword,
                                 const QList<QByteArray> &pages)
{
    const auto job = std::make_shared<EngineClass>();
    job->SetEngineName(engine);
    job->SetKeyword(keyword);
    job->PackKeyword = CommonProcs::MakeSafeName(keyword, CommonProcs::SafeName::Keyword);
    job->NumMatches = Record().SearchMatches;
    job->LocalFileName =
        CommonProcs::PathJoin(Record().OutputPath, u"kw-search-%1.htm"_s.arg(m_searches.Count()));
    QFile::remove(job->LocalFileName);
    if (!pages.isEmpty()) {
        QFile file(job->LocalFileName);
        if (file.open(QFile::WriteOnly)) {
            for (const QByteArray &page : pages)
                file.write(MissionModule::UnparsedPageMarker.toLatin1() + page);
        }
        m_successful.Add(true, job->IDString());
    }
    if (!Record().PickedEngines.contains(engine))
        Record().PickedEngines << engine;
    m_searches.Add(job, job->IDString());
    return job;
}

void TestMission::ClearSearches()
{
    m_searches.RemoveAll();
    m_successful.RemoveAll();
}

void DefineTestEngines()
{
    KeyedDataFile &store = GlobalModule::EngineDefinitionStore;
    QVERIFY(store.Load(AppInfo::ShippedDataFolder() + u"/rk_eng2.cfg"_s));
    SampleEngine::AddDefinition(store, u"http://127.0.0.1/"_s);
    const QString name = u"TestEngine"_s;
    for (const QString &key : store.Keys()) {
        if (key.startsWith(name))
            store.SetValue(u"OtherEngine"_s + key.mid(name.size()), store.GetValue(key));
    }
}

QByteArray ResultPage(const QStringList &addresses)
{
    QString page = u"<html><body><ol id=\"hits\">\r\n"_s;
    for (const QString &address : addresses) {
        const bool isAd = address.startsWith(u"ad:"_s);
        page += u"<li class=\"%1\"><a href=\"https://%2\">Title</a><br>Text.</li>\r\n"_s.arg(
            isAd ? u"ad"_s : u"hit"_s, isAd ? address.mid(3) : address);
    }
    return (page + u"</ol></body></html>"_s).toUtf8();
}
