#pragma once

#include "platform/CommonProcs.h"

#include <QElapsedTimer>

/// Lets events run now and then while a long piece of work goes on.
class EventPause {
public:
    EventPause() { m_sinceLast.start(); }
    void Check()
    {
        if (m_sinceLast.elapsed() < EveryMs)
            return;
        CommonProcs::ProcessMessages();
        m_sinceLast.start();
    }

private:
    static constexpr int EveryMs = 10;
    QElapsedTimer m_sinceLast;
};
