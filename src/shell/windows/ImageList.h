#pragma once

#include <QColor>
#include <QIcon>

/// The pictures of toolbar, sidebar and chooser. They are drawn when they are shown: sharp at
/// any size, and their lines follow the palette.
namespace ImageList {
/// No picture for an unknown key.
QIcon Picture(const QString &key);

/// The ground of the sidebar and of banners, alike in every palette, and the text on it.
inline constexpr QColor Ground{0x16, 0x2a, 0x46};
inline constexpr QColor TextOnGround{0xf0, 0xf5, 0xfb};
inline constexpr QColor HintOnGround{0x94, 0xab, 0xc9};
inline constexpr QColor MarkOnGround{0x5a, 0xa9, 0xf2};
} // namespace ImageList
