#pragma once

#include "platform/Questions.h"

/// Shows one of the program's boxes and waits for its answer, as Questions::Ask tells it.
int ShowMessageBox(Questions::Box &box);
