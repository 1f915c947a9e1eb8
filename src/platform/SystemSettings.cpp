#include "platform/SystemSettings.h"

#include "platform/AppInfo.h"
#include "platform/CommonProcs.h"
#include "platform/FileLock.h"
#include "platform/RunTimeError.h"
#include "platform/SaveFile.h"

#include <QFile>
#include <QRandomGenerator>

using namespace Qt::StringLiterals;

namespace {

const auto KeysFile = u"keys.ini"_s;
const auto Section = u"Keys"_s;
const auto PasswordKey = u"StoredPassword"_s;
const auto DataKey = u"ProtectedData"_s;

QString RandomPhrase()
{
    QByteArray bytes(32, Qt::Uninitialized);
    auto *words = reinterpret_cast<quint32 *>(bytes.data());
    QRandomGenerator::system()->fillRange(words, bytes.size() / qsizetype(sizeof(quint32)));
    return QString::fromLatin1(
        bytes.toBase64(QByteArray::Base64UrlEncoding | QByteArray::OmitTrailingEquals));
}

/// Only the user may read the file, from its first byte on.
void MakeKeys(const QString &path)
{
    const QString text =
        u"[%1]\n%2=%3\n%4=%5\n"_s.arg(Section, PasswordKey, RandomPhrase(), DataKey, RandomPhrase());
    SaveFile file(path);
    if (!file.open(QIODevice::WriteOnly) || !file.setPermissions(QFile::ReadOwner | QFile::WriteOwner)
        || file.write(text.toUtf8()) < 0 || !file.commit())
        throw RunTimeError(ErrorNumber::DeviceError, u"SystemSettings"_s,
                           u"Cannot write %1: %2"_s.arg(path, file.errorString()));
}

QString Phrase(const QString &key)
{
    const QString path = AppInfo::InProgramFolder(KeysFile);
    if (!CommonProcs::FileExists(path)) {
        const FileLock lock(FileLock::PathFor(path), FileLock::WhileWritten);
        if (!CommonProcs::FileExists(path)) // no other program made it meanwhile
            MakeKeys(path);
    }
    const QString phrase = CommonProcs::GetProfileString(path, Section, key);
    if (phrase.isEmpty())
        throw RunTimeError(ErrorNumber::PathFileAccess, u"SystemSettings"_s,
                           u"%1 holds no %2."_s.arg(path, key));
    return phrase;
}

} // namespace

QString SystemSettings::WebSite()
{
    QString site = qEnvironmentVariable("RANKORA_WEB_SITE", QStringLiteral(RANKORA_WEB_SITE));
    while (site.endsWith(u'/'))
        site.chop(1);
    return site;
}

QString SystemSettings::ErrorReportAddress()
{
    return qEnvironmentVariable("RANKORA_ERROR_REPORTS", QStringLiteral(RANKORA_ERROR_REPORTS));
}

QByteArray SystemSettings::UpdateKey()
{
    return QByteArray::fromBase64(
        qEnvironmentVariable("RANKORA_UPDATE_KEY", QStringLiteral(RANKORA_UPDATE_KEY)).toLatin1());
}

QString SystemSettings::StoredPasswordPassPhrase()
{
    static const QString phrase = Phrase(PasswordKey);
    return phrase;
}

QString SystemSettings::StoredPasswordPassPhraseOf(const QString &folder)
{
    return CommonProcs::GetProfileString(CommonProcs::PathJoin(folder, KeysFile), Section, PasswordKey);
}

QString SystemSettings::ProtectedDataPassPhrase()
{
    static const QString phrase = Phrase(DataKey);
    return phrase;
}
