#pragma once

#include "core/GlobalModule.h"
#include "download/Download.h"
#include "engines/URLModule.h"
#include "support/TestHome.h"
#include "support/WebServer.h"
#include "support/WholeFiles.h"

#include <QSignalSpy>
#include <QTest>

/// A ranking mission's searches, run against a local server that plays the engines.
class SearchRun {
public:
    explicit SearchRun(const TestHome &home)
        : m_home(home)
    {
        GlobalModule::EngineDefinitionStore.Clear();
        Control.SearchType = Download::RankingSearches;
        Control.RetryWait = 0;
        Control.RetryCount = 0;
        QObject::connect(&Control, &Download::BeforeDownload, &Control, &SearchRun::SetAddress);
    }

    void DefineEngine(const QString &engine, const QString &address, int delay = 0)
    {
        SetValue(engine, QStringLiteral("Pattern"), address + QStringLiteral("?q=^SearchTerm^"));
        SetValue(engine, QStringLiteral("TermSeparator"), QStringLiteral("+"));
        SetValue(engine, QStringLiteral("MinimumDelay"), QString::number(delay));
        SetValue(engine, QStringLiteral("MaximumDelay"), QString::number(delay));
    }
    static void SetValue(const QString &engine, const QString &item, const QString &value)
    {
        GlobalModule::EngineDefinitionStore.SetValue(engine + item, value);
    }

    SearchJob AddSearch(const QString &engine, const QString &keyword = QStringLiteral("tea"))
    {
        const auto search = std::make_shared<EngineClass>();
        search->SetEngineName(engine);
        search->SetKeyword(keyword);
        search->PageCountName = engine;
        search->NumMatches = 30;
        search->RecordsReturnedAtATime = 10;
        search->EndOfPageString = QStringLiteral("</html>");
        search->NextPage = QStringLiteral("Next page");
        search->NextPageExtractCode = search->OriginalNextPageExtractCode =
            QStringLiteral("{LookBehindNext}");
        search->HonorCookie = true;
        search->LocalFileName = m_home.File(QStringLiteral("kw-search-%1.htm").arg(search->ID()));
        Jobs.Add(search, search->IDString());
        return search;
    }

    void Start() { Control.Run(Jobs); }
    bool Finished() const { return Control.CurrentState() == Download::Idle; }

    static QByteArray Pages(const SearchJob &search) { return ReadAll(search->LocalFileName); }
    /// A result page that may link to the next one.
    static QByteArray ResultPage(const QString &text, const QString &next = {})
    {
        const QString link =
            next.isEmpty() ? QString() : QStringLiteral("<a href=\"%1\">Next page</a>").arg(next);
        return QStringLiteral("<html><head><title>%1</title></head><body>%1 %2</body></html>")
            .arg(text, link)
            .toUtf8();
    }

    Download Control;
    SearchJobs Jobs;

private:
    static void SetAddress(const SearchJob &search, bool nextPage)
    {
        if (search->status == EngineClass::RestartStatus) {
            search->status = 0;
            search->ReturnedExtractCode.clear();
            nextPage = false;
        }
        if (search->LinkedFileList.Count() > 0 || search->iURLRedirect != 0)
            return;
        URLModule::SearchTerms terms;
        terms.SearchKeywords = search->Keyword();
        terms.SearchKeywordCheck = true;
        search->SearchURL = URLModule::BUILDURLFORSEARCHENGINE(*search, terms, nextPage);
    }

    const TestHome &m_home;
};
