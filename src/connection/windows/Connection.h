#pragma once

/// The way to the Internet, as the main window offers it. It is always a dedicated line.
namespace Connection {
/// Whether the Internet can be reached. When it cannot, the user may correct the settings,
/// unless `DontDisplayDialog` forbids it, and is told when that does not help. Events run meanwhile.
bool InsureConnection(bool DontDisplayDialog);
} // namespace Connection

namespace GlobalModule {
/// Lets the user edit the proxy and the test of the connection.
void ConnectionSettings();
} // namespace GlobalModule
