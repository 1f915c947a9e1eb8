#pragma once

#include <QByteArray>
#include <QString>
#include <QStringList>

class KeyedDataFile;

/// A small search engine over a small web of tea shops and their neighbours. The same
/// search gives the same results all day; from day to day places drift.
///
///     SampleEngine engine;
///     server.Answer(u"*"_s, [&](const WebRequest &request) { return
///     WebAnswer(engine.Answer(request.Target)); });
///     SampleEngine::AddDefinition(GlobalModule::EngineDefinitionStore, server.Url());
class SampleEngine {
public:
    int Day = 0;
    bool Busy = false; ///< answers searches with its "too busy" page

    /// The page for a path and query: the search form, or results for "/search?q=".
    /// "site:" and "url:" ask for one site or page.
    QByteArray Answer(const QByteArray &target) const;

    /// The sites that a search lists on a day, the first place first.
    static QStringList Ranking(const QString &search, int day);

    /// Makes the engine found at the address one of the known ones.
    static void AddDefinition(KeyedDataFile &definitions, const QString &address,
                              const QString &name = QStringLiteral("Test Engine"));

    // For missions about this web
    static QString Domain();
    static QStringList CompetitorDomains();
    static QStringList Keywords();
};
