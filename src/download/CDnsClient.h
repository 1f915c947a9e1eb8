#pragma once

#include "platform/HostLookup.h"

/// The look-up for callers that can wait.
namespace CDnsClient {
/// Empty when the host is not found.
inline QString LookupIPAddress(const QString &DomainName)
{
    return LookUpHost(DomainName).Address;
}
} // namespace CDnsClient
