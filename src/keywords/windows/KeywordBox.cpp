#include "keywords/windows/KeywordBox.h"

#include "missions/MissionChecks.h"

#include <QMimeData>

KeywordBox::KeywordBox(QWidget *parent)
    : TextBox(parent)
{
    setLineWrapMode(NoWrap); // a broken phrase would look like two
}

void KeywordBox::insertFromMimeData(const QMimeData *source)
{
    if (!source->text().contains(u'\t'))
        return TextBox::insertFromMimeData(source);
    insertPlainText(MissionChecks::KeywordsOfRows(source->text().split(u'\n')).join(u'\n'));
}
