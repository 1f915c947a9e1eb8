#include "results/ResultText.h"

#include "core/CFile.h"
#include "platform/CommonModule.h"
#include "platform/Localisation.h"
#include "platform/RunTimeError.h"

ResultTextFile::ResultTextFile(const QString &path)
    : m_file(std::make_unique<CFile>())
{
    CommonModule::RemoveFile(path, true);
    m_file->OpenFile(path, CFile::ReadWriteBytes);
    m_file->SetCodePage(Localisation::Utf8);
}

ResultTextFile::~ResultTextFile()
{
    m_file->CloseAndDelete();
}

QString ResultTextFile::Read(Place place) const
{
    return m_file->Read(place.Start + 1, place.Length);
}

ResultTextFile::Place ResultTextFile::Write(const QString &text, Place earlier)
{
    const bool isLast = earlier.Length > 0 && earlier.Start + earlier.Length == m_length;
    QFile &file = *m_file->Number();
    Place place{isLast ? earlier.Start : m_length, 0};
    file.seek(place.Start);
    m_file->WritePartialLine(text);
    if (!file.flush())
        throw RunTimeError(ErrorNumber::DiskFull, QStringLiteral("ResultTextFile"), file.errorString());
    m_length = file.pos();
    place.Length = m_length - place.Start;
    return place;
}

void ResultText::Set(const QString &text)
{
    if (m_file) {
        m_place = m_file->Write(text, m_place);
        m_text.clear();
    } else {
        m_text = text;
    }
}
