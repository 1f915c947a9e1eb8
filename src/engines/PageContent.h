#pragma once

#include <QString>

class CEngineConfig;
class EngineClass;

/// The part of a search's stored result pages that holds the records.
namespace MissionModule {

/// Stands before each page in a search's file.
inline const QString UnparsedPageMarker = QStringLiteral("<!-- KV_UNPARSED_PAGE_START_MARKER -->");
/// Stands before each page's records in the content.
inline const QString PageStartMarker = QStringLiteral("<!-- KV_Page_Start_Marker -->");

// Answers in place of records
inline const QString NoRecordsFound = QStringLiteral("<NO RECORDS FOUND>");
inline const QString ServersBusy = QStringLiteral("<SERVERS BUSY>");
inline const QString SpecialError = QStringLiteral("<SPECIAL ERROR:"); ///< followed by the error's number

/// Each page's records behind a PageStartMarker, or one of the answers above.
QString EXTRACTCONTENTFROMFILE(EngineClass &engine, const QString &fileName, CEngineConfig &config);
/// The same without the engine's prefix and suffix. A page without the begin marker is
/// taken whole, or left out.
QString ExtractContent(const QString &fileName, bool wholePageWithoutBegin, EngineClass &engine,
                       CEngineConfig &config);
/// Where a page's records stand. The markers around them may be missing: Begin is 0 then, and
/// Length -1.
struct RecordsPlace {
    int Begin = 0;
    int Length = -1;
};
RecordsPlace FindRecords(QStringView upperPage, CEngineConfig &config);
/// False for a page that has neither the engine's begin marker, nor a record, nor its text for no
/// matches.
bool IsResultPage(QStringView upperPage, const EngineClass &engine);
/// Whether the page says that nothing was found.
bool SaysNoMatches(QStringView upperPage, const EngineClass &engine);
/// The position that a key of several lines selects, 0 without one; "A{AFTER}B" means B behind A.
int GetPositionalKeyPos(QStringView text, const QString &key, bool afterKey);

/// Results that a page holds as script arrays, as an HTML table; empty for engines without them.
QString PARSEJAVAARRAYS(const QString &text, const EngineClass &engine, CEngineConfig &config);
QString SetJavaArrayDelimiters(const QString &arrayText);
} // namespace MissionModule
