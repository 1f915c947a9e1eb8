#include "download/EarlierPages.h"

#include "engines/EngineClass.h"

#include <QFile>
#include <QFileInfo>

using namespace Qt::StringLiterals;

namespace {
QString KeptFile(const EngineClass &search)
{
    return search.LocalFileName + u".TMP"_s;
}

/// Only the longer of two files stays, under the name `to`.
void KeepLonger(const QString &from, const QString &to)
{
    if (QFileInfo(from).size() > QFileInfo(to).size()) {
        QFile::remove(to);
        QFile::rename(from, to);
    }
    QFile::remove(from);
}
} // namespace

void EarlierPages::BeginAttempt(const EngineClass &search)
{
    if (search.TimesTriedToRun > 1 && search.RecordsReturnedAtATime > 0) {
        KeepLonger(search.LocalFileName, KeptFile(search));
    } else { // what lies there is another run's
        QFile::remove(search.LocalFileName);
        Forget(search);
    }
}

void EarlierPages::Restore(const EngineClass &search)
{
    KeepLonger(KeptFile(search), search.LocalFileName);
}

void EarlierPages::Forget(const EngineClass &search)
{
    QFile::remove(KeptFile(search));
}
