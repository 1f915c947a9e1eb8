#pragma once

#include <QObject>

/// What the whole program shows of its state on the screen.
class Screen : public QObject {
    Q_OBJECT
public:
    enum Pointer { Normal = 0, Busy = 11, BusyArrow = 13 };

    int MousePointer() const { return m_pointer; }
    void SetMousePointer(int pointer);

    static constexpr float TwipsPerPixelX = 15;
    static constexpr float TwipsPerPixelY = 15;

signals:
    void MousePointerChanged(int pointer);

private:
    int m_pointer = Normal;
};

namespace CommonModule {
Screen &GetScreen();
}

/// Shows the busy pointer while it lives.
class BusyPointer {
public:
    explicit BusyPointer(int pointer = Screen::Busy)
        : m_before(CommonModule::GetScreen().MousePointer())
    {
        CommonModule::GetScreen().SetMousePointer(pointer);
    }
    ~BusyPointer() { CommonModule::GetScreen().SetMousePointer(m_before); }
    Q_DISABLE_COPY_MOVE(BusyPointer)

private:
    int m_before;
};
