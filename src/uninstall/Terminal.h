#pragma once

#include "platform/Questions.h"

/// Where the uninstall talks: it is started from a shell, often through sudo, or by a script.
namespace Terminal {
bool HasUser();
/// Shows a message, or asks a question of "Yes" and "No", as Questions::Ask tells it. Only a
/// typed yes is one.
int Show(Questions::Box &box);
} // namespace Terminal
