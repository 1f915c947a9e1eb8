#include "connection/DedicatedLine.h"

#include "core/GlobalModule.h"
#include "download/ProxySettings.h"
#include "platform/AwaitedNetwork.h"
#include "platform/CommonProcs.h"
#include "platform/HttpXObject.h"
#include "platform/TextFunctions.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {
const QString PagesKey = u"ConfirmationPages"_s;
const QString TimeoutKey = u"DedicatedTimeout"_s;
const QString AutoConnectKey = u"AutoConnect"_s;

bool Answers(const QString &page, int timeout)
{
    HttpXObject http;
    http.Timeout = timeout;
    http.SetURL(page);
    ProxySettings::Read().ApplyTo(http);
    if (http.URL().isEmpty())
        return false;
    const int error = http.GetAndWait(timeout * 1000);
    AwaitedNetwork::NoteAnswer(http);
    if (error != HttpXObject::NoError)
        return false;
    // A proxy that refuses the user, or reaches nobody itself, answers too.
    constexpr int ProxyLoginRequired = 407;
    return http.Response.Status() != ProxyLoginRequired && http.Response.Status() < 500;
}
} // namespace

DedicatedLine DedicatedLine::Read()
{
    using CommonProcs::GetConnectionSetting;
    DedicatedLine line;
    line.ConfirmationPages = GetConnectionSetting(PagesKey).split(u' ', Qt::SkipEmptyParts).mid(0, MostPages);
    if (const int seconds = TextFunctions::LeadingInt(GetConnectionSetting(TimeoutKey)); seconds > 0)
        line.Timeout = qMin(seconds, LongestTimeout);
    line.AutoConnect = TextFunctions::LeadingInt(GetConnectionSetting(AutoConnectKey)) != 0;
    return line;
}

void DedicatedLine::Write() const
{
    using CommonProcs::SetConnectionSetting;
    SetConnectionSetting(PagesKey, ConfirmationPages.join(u' '));
    SetConnectionSetting(TimeoutKey, QString::number(Timeout));
    SetConnectionSetting(AutoConnectKey, AutoConnect ? u"-1"_s : u"0"_s);
}

bool DedicatedLine::IsTested() const
{
    return !GlobalModule::DeepSearchActive && !ConfirmationPages.isEmpty();
}

bool DedicatedLine::VerifyDedicatedHost() const
{
    return !IsTested() || std::ranges::any_of(ConfirmationPages, [this](const QString &page) {
        return Answers(page, Timeout);
    });
}
