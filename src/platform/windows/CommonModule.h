#pragma once

#include <QIcon>

class QWidget;

namespace CommonModule {
QIcon ProgramIcon();
void SetWindowIcon(QWidget *window);
} // namespace CommonModule
