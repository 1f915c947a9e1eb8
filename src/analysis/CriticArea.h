#pragma once

#include <QString>

/// The areas of a page, one bit each.
namespace CriticArea {
enum : int {
    BodyText = 1,
    MetaKeywords = 2,
    MetaDescription = 4,
    Title = 8,
    Heading = 16,
    LinkText = 32,
    Url = 64,
    Alt = 128,
    Comment = 256,
    InputHidden = 1024,
    Head = 2048,
    Body = 4096,
    Keyword = 8192,
    Keywords = 16384,
    /// Added to an area: all of its occurrences measured as one text.
    Totals = 0x40000000,
};

/// Empty for a value that is no area.
QString Name(int type);
/// Orders the areas of a document.
int Rank(int type);
} // namespace CriticArea
