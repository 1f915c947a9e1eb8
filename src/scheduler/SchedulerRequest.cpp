#include "scheduler/SchedulerRequest.h"

#include "platform/LocalRequests.h"

using namespace Qt::StringLiterals;

namespace {
QString WordFor(SchedulerRequest::Kind kind)
{
    return kind == SchedulerRequest::CreateNewEvent ? u"CreateNewEvent"_s : u"EditEvent"_s;
}
} // namespace

QStringList SchedulerRequest::Arguments() const
{
    return What == Show ? QStringList() : QStringList{WordFor(What), MissionFilePath};
}

SchedulerRequest SchedulerRequest::TakeFrom(QStringList &arguments)
{
    for (const Kind kind : {CreateNewEvent, EditEvent}) {
        if (arguments.size() >= 2 && arguments.first() == WordFor(kind)) {
            arguments.removeFirst();
            return {kind, arguments.takeFirst()};
        }
    }
    return {};
}

bool SchedulerRequest::Send() const
{
    return LocalRequests::Send(Name, Arguments().join(QChar::Null).toUtf8());
}

SchedulerRequest SchedulerRequest::Received(const QByteArray &message)
{
    QStringList arguments = QString::fromUtf8(message.constData(), message.size()).split(QChar::Null);
    return TakeFrom(arguments);
}
