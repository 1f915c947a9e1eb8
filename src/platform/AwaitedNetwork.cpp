#include "platform/AwaitedNetwork.h"

#include "platform/HttpXObject.h"
#include "platform/Questions.h"

#include <QDeadlineTimer>
#include <QEventLoop>
#include <QTimer>

using namespace std::chrono_literals;

namespace {
bool s_answered = false;
}

bool AwaitedNetwork::IsMissing()
{
    if (s_answered || !GlobalModule::UnattendedRun)
        return false;
    static const QDeadlineTimer latest(5min); // for all missions of the run together
    return !latest.hasExpired();
}

bool AwaitedNetwork::PauseForIt()
{
    if (!IsMissing())
        return false;
    QEventLoop pause;
    QTimer::singleShot(2s, &pause, &QEventLoop::quit);
    pause.exec();
    return true;
}

void AwaitedNetwork::NoteAnswer(const HttpXObject &http)
{
    s_answered |= http.Response.Status() != 0 || http.LastError() == HttpXObject::ConnectionClosed;
}
