#include "connectors/ReportConnection.h"

#include "core/CEncoder.h"
#include "platform/AppInfo.h"
#include "platform/Profile.h"
#include "platform/TextCipher.h"
#include "platform/TextFunctions.h"

#include <array>

using namespace Qt::StringLiterals;

namespace {
const auto Section = u"LLServerShortcut"_s;
const auto CountKey = u"Count"_s;

/// In their stored order.
constexpr std::array Fields{
    &ReportConnection::Name,         &ReportConnection::Account,     &ReportConnection::Server,
    &ReportConnection::Port,         &ReportConnection::User,        &ReportConnection::Pass,
    &ReportConnection::Profile,      &ReportConnection::ProfileName, &ReportConnection::Template,
    &ReportConnection::TemplateName, &ReportConnection::Report,      &ReportConnection::ReportName};

QString Key(qsizetype number)
{
    return u"Server_%1"_s.arg(number);
}

QString StoredForm(const ReportConnection &connection)
{
    if (!connection.Unreadable.isEmpty())
        return connection.Unreadable;
    QStringList parts;
    for (const auto field : Fields)
        parts += Base64::Encode(connection.*field);
    return TextCipher::EncryptPassword(parts.join(u','));
}

ReportConnection FromStored(const QString &stored)
{
    QStringList parts = TextCipher::DecryptPassword(stored).split(u',');
    if (parts.size() < std::ssize(Fields))
        return {.Name = u"(cannot be read)"_s, .Unreadable = stored};
    ReportConnection connection;
    for (const auto field : Fields)
        connection.*field = Base64::Decode(parts.takeFirst());
    return connection;
}
} // namespace

QList<ReportConnection> ReportConnections::LoadServerList()
{
    const Profile settings(AppInfo::SettingsFile());
    const int count = TextFunctions::LeadingInt(settings.Get(Section, CountKey));
    QList<ReportConnection> connections;
    for (int number = 1; number <= count; ++number) {
        if (const QString stored = settings.Get(Section, Key(number)); !stored.isEmpty())
            connections += FromStored(stored);
    }
    return connections;
}

void ReportConnections::SaveServerList(const QList<ReportConnection> &connections)
{
    Profile::Change(AppInfo::SettingsFile(), [&connections](Profile &settings) {
        settings.RemoveSection(Section);
        settings.Set(Section, CountKey, QString::number(connections.size()));
        for (qsizetype i = 0; i < connections.size(); ++i)
            settings.Set(Section, Key(i + 1), StoredForm(connections[i]));
    });
}
