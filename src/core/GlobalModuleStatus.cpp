#include "core/EngineDefinition.h"
#include "core/GlobalModule.h"
#include "core/MainWindowHost.h"
#include "core/RunLog.h"
#include "platform/AppInfo.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/FailSafe.h"
#include "platform/HttpXObject.h"
#include "platform/Questions.h"
#include "platform/SettingsFile.h"
#include "platform/SystemSettings.h"
#include "platform/TextFunctions.h"

#include <QCoreApplication>
#include <QUrl>
#include <QUrlQuery>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {
QString s_logReportFile;

/// Whether the text is a setting that is switched on.
bool IsOn(const QString &text)
{
    return !text.isEmpty() && text != u"0" && !TextFunctions::SameText(text, u"FALSE");
}

bool MayReportErrors(const QString &engine, GlobalModule::ErrorKind kind)
{
    using namespace GlobalModule;
    const bool ranking = kind == ErrorKind::Ranking;
    const KeyedDataFile &store = ranking ? EngineDefinitionStore : SubmitterEngineStore;
    const int latest = ranking ? LatestEngineConfigVersion : LatestSubmitterConfigVersion;
    return !SystemSettings::ErrorReportAddress().isEmpty()
        && !IsOn(SettingsFile::Read(u"Application", u"ErrorReportingDisabled"))
        && EngineDefinition(engine).Number(u"ErrorReportingDisabled") == 0 && LatestEngineConfigVersion != 0
        && ProgramVersionNumber >= LatestProgramVersion
        && TextFunctions::Val(store.GetText(u"Version"_s)) >= latest;
}

/// Tells the error log what came of a report, and forgets the request.
class NoteWhenDone : public IHttpXComNotify {
    void Done(HttpXObject *request, const QString &, HttpRequest &report, HttpResponse &answer, int,
              const QString &) override
    {
        const QString outcome =
            answer.Status() / 100 == 2 ? u"Changed format reported: "_s : u"Changed format not reported: "_s;
        FailSafe::Note(outcome + QUrl::fromPercentEncoding(report.Body));
        request->deleteLater();
    }
};

void SendReport(const QUrlQuery &report)
{
    static NoteWhenDone sink;
    auto *request = new HttpXObject(QCoreApplication::instance());
    request->SetURL(SystemSettings::ErrorReportAddress());
    request->Request.Headers.Add(u"Content-Type"_s, u"application/x-www-form-urlencoded"_s);
    request->Request.Body = report.toString(QUrl::FullyEncoded).toUtf8();
    request->EventSink = &sink;
    request->Post();
}
} // namespace

void GlobalModule::SetStatus(const QString &text, double gaugeValue, double gaugeMaximum, bool keepGauge,
                             bool log)
{
    if (!MainWindowHost::Current())
        return;
    FailSafe::Quietly([&] {
        MainWindowHost &window = *MainWindowHost::Current();
        window.ShowStatus(text);
        if (!keepGauge)
            window.ShowGauge(gaugeValue, gaugeMaximum);
        if (gaugeValue > 0 && gaugeMaximum > 0 && window.IsMinimized()) {
            const QString caption =
                QString::number(int(gaugeValue * 100 / gaugeMaximum)) + u"% "_s + AppInfo::ProductName();
            window.SetCaption(caption);
            if (log)
                window.LogUpdateEvent(caption);
        }
        if (log)
            window.LogUpdateEvent(text);
    });
}

void GlobalModule::CLEARSTATUS()
{
    if (MainWindowHost *window = MainWindowHost::Current())
        FailSafe::Quietly([window] { window->ClearStatus(); });
}

void GlobalModule::UpdateLog(const QString &mission, const QString &message, const QString &status)
{
    const auto orSpace = [](const QString &text) { return text.isEmpty() ? u"&nbsp;"_s : text; };
    RunLog::Row row{orSpace(CommonProcs::GetFileName(mission).toHtmlEscaped()), orSpace(message),
                    orSpace(status)};
    if (!s_logReportFile.isEmpty() && status == GetLocalizedText(9721, u"Completed"_s)) {
        const QUrl report = QUrl::fromLocalFile(CommonProcs::NormalizePath(s_logReportFile));
        row.Report = MakeHtmlLink(u"View"_s, report.toString(QUrl::FullyEncoded));
        s_logReportFile.clear();
    }
    RunLog::AddRow(row);
}

void GlobalModule::SetLogReportFile(const QString &path)
{
    s_logReportFile = path;
}

void GlobalModule::SendConfigError(const QString &engine, const QString &code, const QString &message,
                                   ErrorKind kind)
{
    FailSafe::Quietly([&] {
        if (!MayReportErrors(engine, kind))
            return;
        const QString effect = kind == ErrorKind::Ranking
            ? u"This error might affect the accuracy of reporting until it's corrected."_s
            : u"This error might affect the accuracy of submissions until it's corrected."_s;
        const QString question = CommonProcs::FormatMessage(
            u"The format of %1 seems to have changed. Send a report now?"_s, {{u"%1"_s, engine}});
        if (!Questions::Confirm(question + u"\r\n\r\n"_s + effect, AppInfo::ProductName()))
            return;
        SendReport({{u"engine"_s, engine},
                    {u"code"_s, code},
                    {u"message"_s, message},
                    {u"kind"_s, QString::number(int(kind))},
                    {u"version"_s, QString::number(ProgramVersionNumber)}});
    });
}

QString GlobalModule::EngineErrorEntry(const QString &engine, const QString &code, const QString &message,
                                       ErrorKind kind)
{
    return QStringList{engine, code, message, QString::number(int(kind)), {}}.join(u"(::)"_s);
}

QString GlobalModule::GetExternalIPAddress(float seconds)
{
    const QString page = EngineDefinition().Text(u"IPURL");
    if (page.isEmpty())
        return {};
    QString address;
    FailSafe::Quietly([&] {
        HttpXObject request;
        request.SetURL(page);
        if (request.GetAndWait(int((seconds > 0 ? seconds : 45) * 1000)) == HttpXObject::NoError
            && request.Response.Status() == 200)
            address = QString::fromLatin1(request.Response.Body.trimmed());
    });
    return address;
}
