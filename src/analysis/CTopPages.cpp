/*
 * Keeps the top pages found by searches, grouped by engine, and turns them into download jobs.
 * SetData fills the list from searches, GetList creates a folder per engine and one job per page,
 * and DeleteTopPages empties those folders again. SaveFile and LoadFile carry the list through a
 * binary file whose fields must be written and read in the same order. Engines and pages are
 * numbered from 1 in the methods that take a number.
 */
#include "analysis/CTopPages.h"

#include "core/EngineDefinition.h"
#include "core/modRankora.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/Localisation.h"
#include "platform/Questions.h"
#include "platform/StoredBytes.h"
#include "platform/TextFunctions.h"

#include <QDir>

#include <algorithm>

using namespace Qt::StringLiterals;
using modRankora::MakeSafeFileName;
using StoredBytes::AppendNumber;
using StoredBytes::TakeNumber;

namespace {
// Opens each stored file. Read refuses data that starts with another number.
constexpr quint32 Magic = 0xAAAA0000;

// Turns a number from 1 into an index from 0: with three items, 1 to 3 are valid, while 0 and 4
// throw. The reference points into the list and lasts until the list changes.
template <class Item> const Item &Numbered(const QList<Item> &items, int number)
{
    if (number < 1 || number > items.size())
        throw RunTimeError(ErrorNumber::OutOfRange, u"CTopPages"_s, u"No entry %1."_s.arg(number));
    return items[number - 1];
}

void AppendShortText(QByteArray &bytes, const QString &text)
{
    // The length in front of the text counts the encoded bytes, not the characters, so the
    // encoding has to come first.
    const QByteArray stored = Localisation::TextToBytes(Localisation::EncodeStoredText(text));
    AppendNumber(bytes, TextFunctions::ToInt16(double(stored.size())));
    bytes += stored;
}

bool TakeShortText(const char *&at, const char *end, QString &text)
{
    quint16 length = 0;
    // The length is checked against the bytes that remain before anything is read. On failure the
    // position may already be past the length, so the caller has to give up and not try again.
    if (!TakeNumber(at, end, length) || end - at < length)
        return false;
    text = StoredBytes::ToText({at, length});
    at += length;
    return true;
}

SearchJob DownloadJob(const QString &engine, const CTopPage &page, const QString &file)
{
    const auto job = std::make_shared<EngineClass>();
    job->SetEngineName(engine);
    job->SetKeyword(page.Keyword);
    job->SearchURL = page.Url;
    job->LocalFileName = file;
    // The definition is looked up by PackName, which is asked only after the engine and keyword
    // are in the job.
    const EngineDefinition definition(job->PackName());
    job->CodePage = TextFunctions::LeadingInt(definition.Text(u"CodePage"));
    job->HttpVersion = definition.Text(u"HttpVersion");
    job->Region = definition.Text(u"Region");
    job->SetAcceptLanguage(definition.Text(u"AcceptLanguage"));
    return job;
}
} // namespace

const CTopPages::Entry &CTopPages::EntryOf(int engine) const
{
    return Numbered(m_engines, engine);
}

const CTopPage &CTopPages::PageOf(int engine, int url) const
{
    return Numbered(EntryOf(engine).Pages, url);
}

// Finds the engine by its exact name, upper and lower case included, or appends it. The reference
// may dangle once another engine is appended.
CTopPages::Entry &CTopPages::AddEngine(const QString &name)
{
    const auto found = std::ranges::find(m_engines, name, &Entry::Name);
    return found != m_engines.end() ? *found : m_engines.emplace_back(Entry{name});
}

// Replaces the whole list. Searches without a keyword or without pages add nothing, not even an
// empty engine. With clearOldData the searches lose their top pages, including those that were
// passed over.
void CTopPages::SetData(QList<Search> &searches, bool clearOldData)
{
    Clear();
    for (Search &search : searches) {
        if (!search.Keyword.isEmpty() && !search.TopPages.isEmpty()) {
            QList<CTopPage> &pages = AddEngine(search.EngineName).Pages;
            for (const CTopPage &page : std::as_const(search.TopPages)) {
                // A URL is kept once per engine: if two keywords lead to the same page, it stays
                // with the keyword that came first.
                if (std::ranges::count(pages, page.Url, &CTopPage::Url) == 0)
                    pages += page;
            }
        }
        if (clearOldData)
            search.TopPages.clear();
    }
}

QString CTopPages::FileName(int engine, int url) const
{
    const CTopPage &page = PageOf(engine, url);
    // Keyword index 2 and position 7 give "-02-07-" between the keyword and the URL. Folder and
    // file name are made safe separately, so the slash that joins them survives.
    const QString numbers = QString::asprintf("-%02d-%02d-", page.KeywordIndex, page.Position);
    return MakeSafeFileName(Engine(engine)) + u'/' + MakeSafeFileName(page.Keyword + numbers + page.Url)
        + u".htm"_s;
}

bool CTopPages::GetList(SearchJobs &jobs, const QString &outputDir) const
{
    using CommonModule::GetLocalizedText;
    // On failure the method returns false at once, and jobs of the engines before the failing one
    // remain in the list.
    jobs.RemoveAll();
    for (int engine = 1; engine <= NumEngines(); ++engine) {
        const QString folder = CommonProcs::PathJoin(outputDir, MakeSafeFileName(Engine(engine)));
        if (!CommonProcs::CreateFolderPath(folder)) {
            Questions::Tell(
                GetLocalizedText(4000, u"There was an error creating the directory '%1'. Aborting mission!"_s,
                                 {{u"%1"_s, folder}}),
                GetLocalizedText(12501, u"Directory Error"_s), Questions::Icon::Error);
            return false;
        }
        for (int url = 1; url <= NumURLs(engine); ++url) {
            const SearchJob job = DownloadJob(Engine(engine), PageOf(engine, url),
                                              CommonProcs::PathJoin(outputDir, FileName(engine, url)));
            jobs.Add(job, job->IDString());
        }
    }
    return true;
}

void CTopPages::DeleteTopPages(const QString &outputDir, bool deleteDirectories) const
{
    for (const Entry &engine : m_engines) {
        const QString name = MakeSafeFileName(engine.Name);
        if (name.trimmed().isEmpty())
            continue; // its folder would be the output folder itself
        const QString folder = CommonProcs::PathJoin(outputDir, name);
        CommonModule::RemoveFiles(folder, u"*"_s, true);
        // rmdir removes only an empty folder, so the files have to go first, and a folder with
        // anything left in it stays.
        if (deleteDirectories)
            QDir().rmdir(folder);
    }
}

bool CTopPages::SaveFile(const QString &path) const
{
    QByteArray bytes;
    AppendNumber(bytes, Magic);
    AppendNumber(bytes, TextFunctions::ToInt16(NumEngines()));
    for (const Entry &engine : m_engines) {
        // The number of pages is written twice, here as a plain count and again as the length in
        // the array header. Read goes by the length.
        const qint16 count = TextFunctions::ToInt16(double(engine.Pages.size()));
        AppendShortText(bytes, engine.Name);
        AppendNumber(bytes, count);
        // An array's header: dimensions, length, first index
        AppendNumber<qint16>(bytes, 1);
        AppendNumber<qint32>(bytes, count);
        AppendNumber<qint32>(bytes, 1);
        for (const CTopPage &page : engine.Pages) {
            AppendShortText(bytes, page.Url);
            AppendShortText(bytes, page.Keyword);
            AppendNumber(bytes, page.KeywordIndex);
            AppendNumber(bytes, page.Position);
        }
    }
    // ReplaceFile returns a text, and an empty one counts as success.
    return CommonProcs::ReplaceFile(path, bytes).isEmpty();
}

bool CTopPages::LoadFile(const QString &path)
{
    Clear();
    QFile file(CommonProcs::NormalizePath(path));
    const bool whole = file.open(QIODevice::ReadOnly) && Read(file.readAll());
    // Read may have added engines before it met the damage. Clearing again means that a failed
    // load leaves an empty list and never half of one.
    if (!whole)
        Clear();
    return whole;
}

bool CTopPages::Read(const QByteArray &bytes)
{
    const char *at = bytes.begin();
    // Both helpers share the position and stop at the first value that cannot be read, so the
    // values must be named in the order in which SaveFile wrote them.
    const auto numbers = [&](auto &...values) { return (TakeNumber(at, bytes.end(), values) && ...); };
    const auto texts = [&](auto &...values) { return (TakeShortText(at, bytes.end(), values) && ...); };
    quint32 magic = 0;
    qint16 engines = 0;
    if (!numbers(magic, engines) || magic != Magic)
        return false;
    // The size of the list serves as the counter, which works only because LoadFile cleared it
    // beforehand.
    while (NumEngines() < engines) {
        Entry &engine = m_engines.emplace_back();
        qint16 count = 0, dimensions = 0;
        qint32 length = 0, firstIndex = 0;
        if (!texts(engine.Name) || !numbers(count, dimensions, length, firstIndex))
            return false;
        // Pages are added one at a time, so a length greater than the data ends in a false result
        // when the bytes run out. A length of 0 leaves the engine without pages.
        while (engine.Pages.size() < length) {
            CTopPage &page = engine.Pages.emplace_back();
            if (!texts(page.Url, page.Keyword) || !numbers(page.KeywordIndex, page.Position))
                return false;
        }
    }
    return true;
}
