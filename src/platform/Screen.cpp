#include "platform/Screen.h"

void Screen::SetMousePointer(int pointer)
{
    if (pointer == m_pointer)
        return;
    m_pointer = pointer;
    emit MousePointerChanged(pointer);
}

Screen &CommonModule::GetScreen()
{
    static Screen screen;
    return screen;
}
