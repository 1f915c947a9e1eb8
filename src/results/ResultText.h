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

    CFile &File() const { return *m_file; }

private:
    std::unique_ptr<CFile> m_file;
    QString m_path;
};

/// A match's text: in memory, or in the file of the match's collection.
class ResultText {
public:
    void UseFile(const std::shared_ptr<ResultTextFile> &file) { m_file = file; }
    QString Get() const;
    void Set(const QString &text);

private:
    std::shared_ptr<ResultTextFile> m_file;
    QString m_text;
    qint64 m_start = 0;
    qint64 m_length = 0;
};
