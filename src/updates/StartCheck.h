#pragma once

class UpdateHost;

/// What a start with a user does about updates: offers an installer that waits, replaces
/// definitions without engines, and checks once a day. Without an update site it is silent.
void CheckForUpdatesAtStart(UpdateHost &host);
