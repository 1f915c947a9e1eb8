#include "platform/SaveFile.h"

#include <QEventLoop>
#include <QThread>

#include <memory>
#include <unistd.h>

bool SaveFile::CommitBesideEvents()
{
    constexpr qint64 large = 1 << 20;
    if (isOpen() && flush() && size() >= large) {
        // What is on the disk already costs the commit itself no time.
        const std::unique_ptr<QThread> writer(QThread::create([file = handle()] { fdatasync(file); }));
        QEventLoop written;
        connect(writer.get(), &QThread::finished, &written, &QEventLoop::quit);
        writer->start();
        written.exec();
        writer->wait();
    }
    return commit();
}
