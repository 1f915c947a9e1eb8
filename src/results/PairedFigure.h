#pragma once

#include "platform/RunTimeError.h"

#include <array>

/// A figure that exists twice: 0 counts all listings, 1 leaves sponsored ones out.
template <class T> class PairedFigure {
public:
    T &operator()(int index) { return m_values[Checked(index)]; }
    const T &operator()(int index) const { return m_values[Checked(index)]; }

private:
    static std::size_t Checked(int index)
    {
        if (index != 0 && index != 1)
            throw RunTimeError(ErrorNumber::OutOfRange, QStringLiteral("PairedFigure"),
                               QStringLiteral("Subscript out of range"));
        return std::size_t(index);
    }
    std::array<T, 2> m_values{};
};
