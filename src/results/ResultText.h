#pragma once

#include <QString>

#include <memory>

class CFile;

/// The temporary file in which a collection of matches keeps its long texts. It goes
/// with the last match that has a text in it.
class ResultTextFile {
public:
    explicit ResultTextFile(const QString &path);
    ~ResultTextFile();
    Q_DISABLE_COPY_MOVE(ResultTextFile)

    struct Place {
        qint64 Start = 0;
        qint64 Length = 0;
    };
    QString Read(Place place) const;
    /// Writes behind all others, or over the text's earlier place when that is the last.
    Place Write(const QString &text, Place earlier);

private:
    std::unique_ptr<CFile> m_file;
    qint64 m_length = 0;
};

/// A match's text: in memory, or in the file of the match's collection.
class ResultText {
public:
    /// For the texts from now on.
    void UseFile(const std::shared_ptr<ResultTextFile> &file) { m_file = file; }
    QString Get() const { return m_place.Length > 0 ? m_file->Read(m_place) : m_text; }
    void Set(const QString &text);

private:
    std::shared_ptr<ResultTextFile> m_file;
    ResultTextFile::Place m_place;
    QString m_text;
};
