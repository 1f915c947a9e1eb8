#include "engines/StoredPages.h"

#include "core/CFile.h"
#include "platform/Localisation.h"

namespace StoredPages {

QByteArray ReadBytes(const QString &fileName, bool askUser)
{
    CFile file;
    return file.OpenFile(fileName, CFile::ReadBytes, true, askUser) ? file.Number()->readAll() : QByteArray();
}

QString Decode(const QByteArray &bytes, int &codePage)
{
    QString text = Localisation::BytesToText(bytes, codePage);
    const int declared = Localisation::SetCharset(Localisation::PageCharset(text));
    if (declared != Localisation::Ansi && declared != codePage) {
        codePage = declared;
        text = Localisation::BytesToText(bytes, codePage);
    }
    return text;
}

} // namespace StoredPages

namespace MissionModule {

QString ReadWholeFile(const QString &fileName, int &codePage)
{
    return StoredPages::Decode(StoredPages::ReadBytes(fileName), codePage);
}

} // namespace MissionModule
