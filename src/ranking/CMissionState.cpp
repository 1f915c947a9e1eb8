#include "ranking/CMissionState.h"

#include "core/modRankora.h"
#include "missions/MissionDataType.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/DateValue.h"
#include "platform/FailSafe.h"
#include "platform/Questions.h"
#include "ranking/SearchJobBuilder.h"
#include "ranking/SearchPlan.h"

#include <QDataStream>
#include <QFile>

#include <limits>

using namespace Qt::StringLiterals;

namespace {

constexpr char Header[] = "MissionState003";
constexpr int HeaderLength = sizeof(Header) - 1;

/// Numbers and texts as the file holds them: little-endian, texts behind their 16-bit length.
class StateWriter {
public:
    StateWriter()
        : m_stream(&m_bytes, QIODevice::WriteOnly)
    {
        m_stream.setByteOrder(QDataStream::LittleEndian);
        m_stream.writeRawData(Header, HeaderLength);
    }
    template <class Number> void Write(Number number) { m_stream << number; }
    void Write(const QString &text)
    {
        const QByteArray bytes = text.toUtf8();
        m_fits = m_fits && bytes.size() <= std::numeric_limits<quint16>::max();
        m_stream << quint16(bytes.size());
        m_stream.writeRawData(bytes.constData(), int(bytes.size()));
    }
    void Write(const QStringList &list)
    {
        m_stream << qint16(1) << qint32(list.size()) << qint32(0);
        for (const QString &text : list)
            Write(text);
    }
    QByteArray Bytes() const { return m_fits ? m_bytes : QByteArray(); }

private:
    QByteArray m_bytes;
    QDataStream m_stream;
    bool m_fits = true;
};

class StateReader {
public:
    explicit StateReader(const QByteArray &bytes)
        : m_stream(bytes)
    {
        m_stream.setByteOrder(QDataStream::LittleEndian);
        m_stream.skipRawData(HeaderLength);
    }
    template <class Number> Number Read()
    {
        Number number{};
        m_stream >> number;
        return number;
    }
    QString Text()
    {
        QByteArray bytes(Read<quint16>(), 0);
        if (m_stream.readRawData(bytes.data(), int(bytes.size())) != bytes.size())
            m_stream.setStatus(QDataStream::ReadPastEnd);
        return QString::fromUtf8(bytes);
    }
    QStringList List()
    {
        Read<qint16>();
        const qint32 count = Read<qint32>();
        Read<qint32>();
        QStringList list;
        for (qint32 i = 0; i < count && IsGood(); ++i)
            list.append(Text());
        return list;
    }
    bool IsGood() const { return m_stream.status() == QDataStream::Ok; }

private:
    QDataStream m_stream;
};

QString StateFile(int missionIndex)
{
    const QString mission = GlobalModule::MissionWindows.at(missionIndex).FileName;
    return mission.isEmpty() ? QString() : modRankora::ChangeFileExtension(mission, u"_mi"_s);
}
} // namespace

bool CMissionState::State::Fits(const State &other) const
{
    return DomainName == other.DomainName && SearchKeywords == other.SearchKeywords
        && SearchKeywordsCheck == other.SearchKeywordsCheck && SearchURLs == other.SearchURLs
        && SearchURLsCheck == other.SearchURLsCheck && SearchURLsCheck2 == other.SearchURLsCheck2
        && PickedEngines == other.PickedEngines && SearchMatches == other.SearchMatches
        && OutputPath == other.OutputPath && Purpose == other.Purpose;
}

QByteArray CMissionState::State::ToBytes() const
{
    StateWriter writer;
    writer.Write(DomainName);
    writer.Write(SearchKeywords);
    writer.Write(qint16(SearchKeywordsCheck));
    writer.Write(SearchURLs);
    writer.Write(qint16(SearchURLsCheck));
    writer.Write(qint16(SearchURLsCheck2));
    writer.Write(qint16(PickedEngines.size()));
    writer.Write(PickedEngines);
    writer.Write(qint32(Completed.size()));
    writer.Write(Completed);
    writer.Write(RunDate);
    writer.Write(qint32(SearchMatches));
    writer.Write(OutputPath);
    writer.Write(qint32(Purpose));
    writer.Write(WithMorePages.values());
    return writer.Bytes();
}

bool CMissionState::State::FromBytes(const QByteArray &bytes, State &state)
{
    if (!bytes.startsWith(Header))
        return false;
    StateReader reader(bytes);
    state.DomainName = reader.Text();
    state.SearchKeywords = reader.Text();
    state.SearchKeywordsCheck = reader.Read<qint16>();
    state.SearchURLs = reader.Text();
    state.SearchURLsCheck = reader.Read<qint16>();
    state.SearchURLsCheck2 = reader.Read<qint16>();
    reader.Read<qint16>();
    state.PickedEngines = reader.List();
    reader.Read<qint32>();
    state.Completed = reader.List();
    state.RunDate = reader.Read<double>();
    state.SearchMatches = reader.Read<qint32>();
    state.OutputPath = reader.Text();
    state.Purpose = reader.Read<qint32>();
    const bool isWhole = reader.IsGood(); // an earlier version's file ends here
    const QStringList withMorePages = reader.List();
    state.WithMorePages = {withMorePages.cbegin(), withMorePages.cend()};
    return isWhole && Dates::ToDate(state.RunDate).isValid();
}

CMissionState::State CMissionState::Of(const MissionDataType &mission) const
{
    return {.DomainName = mission.DomainName,
            .SearchKeywords = mission.SearchKeywords,
            .SearchKeywordsCheck = mission.SearchKeywordsCheck,
            .SearchURLs = mission.SearchURLs,
            .SearchURLsCheck = mission.SearchURLsCheck,
            .SearchURLsCheck2 = mission.SearchURLsCheck2,
            .PickedEngines = mission.PickedEngines,
            .RunDate = Dates::Today(),
            .SearchMatches = mission.SearchMatches,
            .OutputPath = mission.OutputPath,
            .Purpose = int(m_purpose)};
}

void CMissionState::ReadSavedState(int missionIndex)
{
    m_missionIndex = missionIndex;
    m_filename = StateFile(missionIndex);
    QFile file(m_filename);
    if (m_filename.isEmpty() || !file.exists())
        return;
    if (file.open(QIODevice::ReadOnly))
        m_canContinue = State::FromBytes(file.readAll(), m_saved)
            && m_saved.Fits(Of(*GlobalModule::MissionRecords.at(missionIndex)));
    file.close();
    file.remove();
}

void CMissionState::BeginRecording()
{
    m_current = Of(*GlobalModule::MissionRecords.at(m_missionIndex));
    m_recording = true;
}

bool CMissionState::CanContinueLastRun(int searchCount) const
{
    return m_canContinue && !m_saved.Completed.isEmpty() && m_saved.Completed.size() <= searchCount;
}

void CMissionState::SearchCompleted(const QString &description, bool hadMorePages)
{
    m_current.Completed.append(description);
    if (hadMorePages)
        m_current.WithMorePages.insert(description);
}

CMissionState::~CMissionState()
{
    if (m_filename.isEmpty() || m_completed)
        return;
    // A run that never came to its searches leaves the earlier run's state as it was.
    if (!m_recording && !m_canContinue)
        return;
    const QByteArray bytes = (m_recording ? m_current : m_saved).ToBytes();
    if (bytes.isNull() || !CommonProcs::ReplaceFile(m_filename, bytes).isEmpty())
        FailSafe::Note(u"The state of the run could not be kept in %1."_s.arg(m_filename));
}

void CMissionState::CreatePauseState(int missionIndex)
{
    const MissionDataType &mission = *GlobalModule::MissionRecords.at(missionIndex);
    CMissionState state(RunPurpose::Reports);
    state.m_missionIndex = missionIndex;
    state.m_filename = StateFile(missionIndex);
    state.BeginRecording();

    SearchJobBuilder builder(mission, [](const QString &) { return 0; });
    for (const EnginePlan &plan : PlanSearches(mission)) {
        for (const PlannedSearch &search : plan.Searches)
            state.SearchCompleted(builder.MakeSearch(plan, search, 0)->Description());
    }
    Questions::Tell(u"Pause file has been created. You can now run the mission and resume."_s, {});
}
