#pragma once

#include <QFile>
#include <QString>

#include <memory>

/// One open file. Its lock belongs to this object: two objects of one program exclude
/// each other like two programs.
class CFile {
public:
    enum Mode {
        ReadText = 1,
        WriteText = 2,
        AppendText = 3,
        ReadWriteBytes = 4, ///< what lies beyond the bytes written stays
        ReadTextShared = 5,
        ReadBytes = 6,
        AppendTextShared = 7,
    };

    CFile();
    ~CFile();
    Q_DISABLE_COPY_MOVE(CFile)

    /// With `displayError` a refused file is tried for a while and then asked about; without,
    /// the answer comes at once.
    bool OpenFile(const QString &filename, int mode, bool allowFail = false, bool displayError = true);
    static inline int RetryForMs = 5000; ///< tests wait less
    /// Throws RunTimeError when the system lost something written.
    void CloseFile();
    /// Gives up a lock file.
    void CloseAndDelete();

    bool IsOpen() const;
    QString Name() const { return m_name; }
    QFile *Number() const { return m_file.get(); } ///< counts positions from 0
    qint64 Length() const;
    bool EndOfFile() const;

    int CodePage() const { return m_codePage; }
    void SetCodePage(int codePage) { m_codePage = codePage; }

    QString ReadLine();
    QString ReadFile();
    /// Bytes from a position that counts from 1; the current position stays.
    QString Read(qint64 position, qint64 count);
    void WriteLine(const QString &text);
    void WritePartialLine(const QString &text);

    /// Tells that a file could not be opened; True when the user wants another try.
    static bool AskToRetry(const QString &path, const QString &cause);
    /// The error number of a refused write.
    static int WriteErrorNumber(const QFileDevice &file);

private:
    bool TryOpen(const QString &filename, int mode, QString &cause);
    bool IsTextMode() const;
    int ActiveCodePage() const;
    void RequireOpen() const;
    void Write(const QByteArray &bytes);

    std::unique_ptr<QFile> m_file;
    QString m_name;
    int m_mode = 0;
    int m_codePage = -1;
};
