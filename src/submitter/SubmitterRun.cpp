#include "submitter/SubmitterRun.h"

SubmitterRun::SubmitterRun(SubmitterRunHost &host, QObject *parent)
    : QObject(parent)
    , m_host(host)
{
}

SubmitterRun::~SubmitterRun() = default;
