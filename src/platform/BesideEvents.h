#pragma once

#include <QEventLoop>
#include <QThread>

#include <memory>
#include <optional>

/// Does a piece of work in a thread of its own, and lets events run until it is done. The work may not throw.
template <class Work> auto BesideEvents(const Work &work)
{
    std::optional<decltype(work())> result;
    const std::unique_ptr<QThread> worker(QThread::create([&] { result = work(); }));
    QEventLoop done;
    QObject::connect(worker.get(), &QThread::finished, &done, &QEventLoop::quit);
    worker->start();
    done.exec();
    worker->wait();
    return *std::move(result);
}
