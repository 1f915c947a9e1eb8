#pragma once

#include <QStringView>

#include <vector>

/// Follows the background colour through a page's tags, to find text in that very colour.
class HiddenTextTest {
public:
    /// True for a tag that hides its text. Both are in capitals and must outlive the test; the
    /// name of an end tag begins with "/".
    bool checkforbgcolor(QStringView name, QStringView tag);

private:
    struct Background {
        QStringView Tag;
        QStringView Colour;
    };
    std::vector<Background> m_backgrounds;
};
