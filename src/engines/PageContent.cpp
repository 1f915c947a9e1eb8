#include "engines/PageContent.h"

#include "core/CFile.h"
#include "core/GlobalModule.h"
#include "core/MissionTexts.h"
#include "engines/CEngineConfig.h"
#include "engines/EngineClass.h"
#include "engines/PagePatterns.h"
#include "engines/RuleLines.h"
#include "engines/StoredPages.h"
#include "platform/AppInfo.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/Localisation.h"

using namespace Qt::StringLiterals;
using CommonModule::UpperCaseText;

namespace {

/// Where advertisements have markers of their own, these hold for all records.
QString KindOfMarkers(CEngineConfig &config)
{
    return config.GetValue(u"SponsoredListing"_s).isEmpty() ? QString() : u"Sponsored"_s;
}

void WriteText(const QString &fileName, const QString &text)
{
    CFile file;
    file.OpenFile(fileName, CFile::WriteText);
    file.WriteLine(text);
    file.CloseFile();
}

void WriteDebugCopy(const QString &name, const QString &text, int codePage)
{
    const QString path = AppInfo::InProgramFolder(u"debug"_s);
    CommonProcs::CreateFolderPath(path);
    QFile file(CommonProcs::PathJoin(path, name));
    if (file.open(QIODevice::WriteOnly))
        file.write(Localisation::TextToBytes(text, codePage));
}

/// Reads the pages of one search, which all obey the same rules.
class ContentReader {
public:
    ContentReader(EngineClass &engine, CEngineConfig &config, bool wholePageWithoutBegin)
        : m_engine(engine)
        , m_config(config)
        , m_wholePageWithoutBegin(wholePageWithoutBegin)
        , m_isUrlSearch(!engine.Url().isEmpty())
    {
    }

    QString Read(const QString &text, const QString &fileName)
    {
        const QString upper = UpperCaseText(text);
        const QString failure = WholeTextAnswer(upper);
        if (!failure.isEmpty())
            return failure;

        const QString noMatches =
            m_config.GetValue(m_isUrlSearch ? u"NoMatchesFoundForURL"_s : u"NoMatchesFound"_s);
        const bool onlyFirstPage = m_config.GetNumber(u"StopNotFoundAtFirstPage"_s) != 0;
        const QString skippedPages = m_config.GetValue(u"ResetRecordCountIfFound"_s);

        const QString &marker = MissionModule::UnparsedPageMarker;
        QString content;
        QStringList soapPages;
        int number = 1;
        for (qsizetype begin = text.startsWith(marker) ? marker.size() : 0; begin < text.size(); ++number) {
            const qsizetype next = text.indexOf(marker, begin);
            const qsizetype end = next < 0 ? text.size() : next;
            const QStringView page = QStringView(text).mid(begin, end - begin);
            const QStringView upperPage = QStringView(upper).mid(begin, end - begin);
            begin = end + marker.size();

            if (!m_engine.SoapRequestEnvelope.isEmpty())
                soapPages.append(SaveSoapPage(fileName, number, page));
            if ((!onlyFirstPage || number == 1) && Matches(noMatches, upperPage))
                return MissionModule::NoRecordsFound;
            if (!Matches(skippedPages, upperPage))
                content += Records(page, upperPage);
        }
        if (!soapPages.isEmpty())
            WriteSoapIndex(fileName, soapPages);
        return content;
    }

private:
    bool Matches(const QString &patterns, QStringView upperPage) const
    {
        return MissionModule::MatchesAnyPatternInUpperCase(m_engine.PackName(), patterns, upperPage);
    }

    QString WholeTextAnswer(const QString &upper)
    {
        for (int number = 1;; ++number) {
            const QString patterns = m_config.GetValue(u"SpecialErrorText"_s + QString::number(number));
            if (patterns.isEmpty())
                break;
            if (Matches(patterns, upper))
                return MissionModule::SpecialError + QString::number(number);
        }
        return Matches(m_config.GetValue(u"ServersBusy"_s), upper) ? MissionModule::ServersBusy : QString();
    }

    /// The end marker's first character belongs to the records: their rules rely on it.
    QString Records(QStringView page, QStringView upperPage)
    {
        const auto [begin, length] = MissionModule::FindRecords(upperPage, m_config);
        if (begin == 0) {
            ReportMissingMarker(u"OB_NF_"_s);
            if (!m_wholePageWithoutBegin)
                return {};
        }
        if (length < 0)
            ReportMissingMarker(u"OE_NF_"_s);
        return MissionModule::PageStartMarker + page.mid(begin, length).toString();
    }

    void ReportMissingMarker(const QString &code) const
    {
        const QString search = m_isUrlSearch
            ? "URL="_L1 + m_engine.Url() + ", UTxt="_L1 + m_engine.URLUniqueString
            : "KW="_L1 + m_engine.Keyword();
        GlobalModule::SendConfigError(CommonProcs::MakeSafeName(m_engine.EngineName()),
                                      code + (m_isUrlSearch ? "URL"_L1 : "KW"_L1),
                                      search + ", NumMatches="_L1 + QString::number(m_engine.NumMatches),
                                      GlobalModule::ErrorKind::Ranking);
    }

    /// Answers of a web API are no pages for a browser: each gets a file of its own.
    static QString SaveSoapPage(const QString &fileName, int number, QStringView page)
    {
        const QString path = QString(fileName).replace(".htm"_L1, u"-%1.xml"_s.arg(number));
        WriteText(path, page.toString());
        return u"&nbsp;&nbsp; <a href=\"%1\">Page %2</a><br>\r\n"_s.arg(CommonProcs::GetFileName(path))
            .arg(number);
    }

    void WriteSoapIndex(const QString &fileName, const QStringList &links) const
    {
        const auto entry = [](const QString &title, const QString &value) {
            return title + ":<br>\r\n\r\n&nbsp;&nbsp; <b>"_L1 + value.toHtmlEscaped()
                + "</b><br><br>\r\n\r\n"_L1;
        };
        WriteText(fileName,
                  "<html><body><font face=\"Verdana, Arial, Helvetica, Sans-Serif\">\r\n\r\n"_L1
                      + entry(u"Search Engine"_s, m_engine.EngineName())
                      + entry(u"Keyword"_s, m_engine.Keyword()) + "Actual Search Page(s):<br>\r\n\r\n"_L1
                      + links.join(QString()) + "\r\n</font></body></html>\r\n"_L1);
    }

    EngineClass &m_engine;
    CEngineConfig &m_config;
    const bool m_wholePageWithoutBegin;
    const bool m_isUrlSearch;
};

} // namespace

namespace MissionModule {

QString EXTRACTCONTENTFROMFILE(EngineClass &engine, const QString &fileName, CEngineConfig &config)
{
    const QString content = ExtractContent(fileName, true, engine, config);
    if (content.isEmpty() || content == NoRecordsFound || content == ServersBusy
        || content.startsWith(SpecialError))
        return content;
    return config.GetValue(u"OutputPrefixString"_s) + content + config.GetValue(u"OutputSuffixString"_s);
}

QString ExtractContent(const QString &fileName, bool wholePageWithoutBegin, EngineClass &engine,
                       CEngineConfig &config)
{
    const QByteArray bytes = StoredPages::ReadBytes(fileName, false);
    if (bytes.isEmpty())
        return NoRecordsFound;
    QString text = StoredPages::Decode(bytes, engine.CodePage);
    if (!config.GetValue(u"JavaArray"_s).isEmpty())
        text = PARSEJAVAARRAYS(text, engine, config);

    const QString content = ContentReader(engine, config, wholePageWithoutBegin).Read(text, fileName);
    if (GlobalModule::DesignMode) {
        WriteDebugCopy("oldcontent-"_L1 + engine.PackName() + ".htm"_L1, text, engine.CodePage);
        WriteDebugCopy("newcontent-"_L1 + engine.PackName() + ".htm"_L1, content, engine.CodePage);
        WriteDebugCopy(u"newcontent.htm"_s, content, engine.CodePage);
    }
    return content;
}

RecordsPlace FindRecords(QStringView upperPage, CEngineConfig &config)
{
    const QString kind = KindOfMarkers(config);
    const QString beginKey = UpperCaseText(config.GetValue(kind + "OutputBegin"_L1));
    const QString endKey = UpperCaseText(config.GetValue(kind + "OutputEnd"_L1));
    const int begin = std::max(0, GetPositionalKeyPos(upperPage, beginKey, true) - 1);
    const int length = GetPositionalKeyPos(upperPage.mid(begin), endKey, false);
    return {begin, length == 0 ? -1 : length};
}

bool IsResultPage(QStringView upperPage, const EngineClass &engine)
{
    CEngineConfig config;
    config.Initialize(engine.PackName());
    const QString kind = KindOfMarkers(config);
    QStringList markers = RuleLines::All(UpperCaseText(config.GetValue(kind + "OutputBegin"_L1)));
    markers.removeAll(u"<HTML"_s); // stands in for a missing one, and every page has it
    markers += RuleLines::Trimmed(UpperCaseText(config.GetValue(kind + "RecordBegin"_L1)));
    markers.removeAll(QString());
    // Without markers nothing can be told, and those of script arrays are not in the page.
    if (markers.isEmpty() || !config.GetValue(u"JavaArray"_s).isEmpty()
        || GetPositionalKeyPos(upperPage, markers.join(RuleLines::LineEnd), false) > 0)
        return true;
    return SaysNoMatches(upperPage, engine);
}

bool SaysNoMatches(QStringView upperPage, const EngineClass &engine)
{
    CEngineConfig config;
    config.Initialize(engine.PackName());
    const QString noMatches = engine.Url().isEmpty() ? u"NoMatchesFound"_s : u"NoMatchesFoundForURL"_s;
    return MatchesAnyPatternInUpperCase(engine.PackName(), config.GetValue(noMatches), upperPage);
}

int GetPositionalKeyPos(QStringView text, const QString &key, bool afterKey)
{
    const QString separator = u"{AFTER}"_s;
    for (const QString &line : RuleLines::All(key)) {
        const QStringList pieces = line.split(separator, Qt::KeepEmptyParts, Qt::CaseInsensitive);
        const QString head = ExpandCharCodes(pieces.first());
        const qsizetype place = text.indexOf(head);
        if (place < 0)
            continue;
        const qsizetype base = place + (afterKey ? head.size() : 0);
        for (const QString &piece : pieces.mid(1)) {
            const QString next = ExpandCharCodes(piece);
            const qsizetype found = text.indexOf(next, base);
            if (found >= 0)
                return int(found + next.size()) + 1;
        }
        return int(base) + 1;
    }
    return 0;
}

} // namespace MissionModule
