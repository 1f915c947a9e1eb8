#include "reports/OwnFiles.h"

#include "missions/ResultFiles.h"
#include "platform/CommonProcs.h"
#include "platform/RunTimeError.h"
#include "reports/CReportsTemplateMgr.h"

#include <QFile>

#include <utility>

using namespace Qt::StringLiterals;
using CommonProcs::PathJoin;

namespace {
QString FreeName(const QString &folder, const QString &name)
{
    const QString stem = CommonProcs::RemoveExtension(name);
    const QString ending = name.mid(stem.size());
    QString free = u"own-"_s + name;
    for (int number = 2; CommonProcs::FileExists(PathJoin(folder, free)); ++number)
        free = u"own-%1%2"_s.arg(stem).arg(number) + ending;
    return free;
}
} // namespace

OwnFiles::OwnFiles(const QString &folder, const QStringList &pages, const QString &theme, const QString &logo)
    : m_folder(CommonProcs::NormalizePath(folder))
{
    QMap<QString, QByteArray> accessories = CReportsTemplateMgr::DependencyFiles(theme);
    if (QFile picture(CommonProcs::NormalizePath(logo.trimmed()));
        ResultFiles::IsPicture(picture.fileName()) && picture.open(QIODevice::ReadOnly))
        accessories.insert(ResultFiles::NameOfLogo(picture.fileName()), picture.readAll());
    for (const QString &name : pages + ResultFiles::OwnAccessories(folder, accessories))
        m_newNames.insert(name, FreeName(folder, name));
}

QString OwnFiles::Finding() const
{
    return u"The results directory '%1' holds files of your own whose names the reports need"_s.arg(m_folder);
}

QString OwnFiles::Question() const
{
    QString text =
        Finding() + u". They would be renamed, and links to them would lead to the reports' files:\r\n"_s;
    for (const auto &[name, newName] : m_newNames.asKeyValueRange())
        text += u"\r\n%1 to %2"_s.arg(name, newName);
    return text;
}

QString OwnFiles::Advice() const
{
    return u"%1: %2. Start the mission once by hand to have them renamed, or choose another results directory."_s
        .arg(Finding(), m_newNames.keys().join(u", "_s));
}

QString OwnFiles::Rename()
{
    QStringList renamed;
    for (const auto &[name, newName] : std::exchange(m_newNames, {}).asKeyValueRange()) {
        QFile file(PathJoin(m_folder, name));
        if (!file.exists()) // the user was quicker
            continue;
        if (!file.rename(PathJoin(m_folder, newName)))
            throw RunTimeError(
                ErrorNumber::PathFileAccess, u"OwnFiles"_s,
                u"Your own file %1 cannot be renamed: %2"_s.arg(file.fileName(), file.errorString()));
        renamed += u"%1 is now %2"_s.arg(name, newName);
    }
    if (renamed.isEmpty())
        return {};
    return u"The reports need the names of files of your own: %1."_s.arg(renamed.join(u", "_s));
}
