#include "platform/NamedEvent.h"

#include "platform/LocalRequests.h"

#include <QCoreApplication>
#include <QEventLoop>
#include <QPointer>
#include <QTimer>

struct NamedEvent::Private {
    void Signal()
    {
        Signalled = true;
        if (Waiting)
            Waiting->quit();
    }

    QString Name;
    LocalServer Server;
    bool IsCreator = false;
    bool Signalled = false;
    QPointer<QEventLoop> Waiting;
};

NamedEvent::NamedEvent()
    : d(std::make_shared<Private>())
{
}

NamedEvent::~NamedEvent()
{
    Close();
}

bool NamedEvent::Create(const QString &name, const std::function<void(qint64)> &whenSet)
{
    Close();
    d->IsCreator =
        d->Server.Listen(name, [this, whenSet](const QByteArray &process) {
            d->Signal();
            if (whenSet)
                whenSet(process.toLongLong());
        });
    return d->IsCreator;
}

bool NamedEvent::Open(const QString &name)
{
    Close();
    if (!LocalRequests::IsServed(name))
        return false;
    d->Name = name;
    return true;
}

bool NamedEvent::Set()
{
    if (d->IsCreator)
        d->Signal();
    const QByteArray process = QByteArray::number(QCoreApplication::applicationPid());
    return d->IsCreator || (!d->Name.isEmpty() && LocalRequests::Send(d->Name, process));
}

void NamedEvent::Reset()
{
    d->Signalled = false;
}

bool NamedEvent::Wait(int milliseconds)
{
    const std::shared_ptr<Private> data = d; // the event may go while others run
    if (!data->Signalled && data->IsCreator) {
        QEventLoop wait;
        data->Waiting = &wait;
        if (milliseconds >= 0)
            QTimer::singleShot(milliseconds, &wait, &QEventLoop::quit);
        wait.exec();
    }
    return std::exchange(data->Signalled, false);
}

bool NamedEvent::IsSet() const
{
    return d->Signalled;
}

void NamedEvent::Close()
{
    d->Server.Close();
    d->IsCreator = false;
    d->Signalled = false;
    d->Name.clear();
    if (d->Waiting)
        d->Waiting->quit();
}
