#pragma once

#include <QString>

/// Expands the compressed files of the update site.
class clsUnCompress {
public:
    QString CompressedFile;
    QString ExtractToFile;

    /// The target is replaced only by the complete file.
    bool LZUnCompress();
    qint64 ExtractLength() const { return m_length; }

private:
    qint64 m_length = 0;
};
