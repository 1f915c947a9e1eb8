#include "download/ProxySettings.h"

#include "platform/CommonProcs.h"
#include "platform/HttpXObject.h"
#include "platform/TextCipher.h"
#include "platform/TextFunctions.h"

using namespace Qt::StringLiterals;

ProxySettings ProxySettings::Read()
{
    using CommonProcs::GetConnectionSetting;
    ProxySettings settings;
    settings.Server = GetConnectionSetting(u"ProxyServer"_s);
    settings.Port = TextFunctions::LeadingInt(GetConnectionSetting(u"HTTPPort"_s));
    settings.Kind = TextFunctions::LeadingInt(GetConnectionSetting(u"ProxyType"_s, u"3"_s));
    settings.User = GetConnectionSetting(u"ProxyUserName"_s);
    settings.Password = TextCipher::DecryptPassword(GetConnectionSetting(u"ProxyUserPassword"_s));
    settings.ConnectionPreference = GetConnectionSetting(u"ConnectionPreference"_s);
    return settings;
}

void ProxySettings::Write() const
{
    using CommonProcs::SetConnectionSetting;
    SetConnectionSetting(u"ProxyServer"_s, Server);
    SetConnectionSetting(u"HTTPPort"_s, Port > 0 ? QString::number(Port) : u""_s);
    SetConnectionSetting(u"ProxyType"_s, QString::number(Kind));
    SetConnectionSetting(u"ProxyUserName"_s, User);
    SetConnectionSetting(u"ProxyUserPassword"_s, TextCipher::EncryptPassword(Password));
    SetConnectionSetting(u"ConnectionPreference"_s, ConnectionPreference);
}

bool ProxySettings::IsUsed() const
{
    return !Server.isEmpty() && ConnectionPreference == "DEDICATED"_L1 && Kind != Proxy::NoProxy;
}

void ProxySettings::ApplyTo(HttpXObject &http) const
{
    http.ProxyProtocol = IsUsed() ? Kind : int(Proxy::NoProxy);
    http.ProxyHost = Server;
    http.ProxyPort = Port;
    http.ProxyUser = User;
    http.ProxyPassword = User.isEmpty() || TextCipher::IsEnciphered(Password) ? QString() : Password;
}
