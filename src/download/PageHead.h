#pragma once

#include <QString>

#include <functional>
#include <optional>

/// What a page says about itself.
struct PageHead {
    QString Title;
    QString Description;
    QString Keywords; ///< one a line

    static PageHead Read(const QString &page);
};

namespace GlobalModule {
/// Of a local file or an address; nothing, and the user is told, when it cannot be read.
/// Events run meanwhile, and `cancelled` ends it without a word.
std::optional<PageHead> GetMetaAndTitleFromPage(const QString &sPageURL,
                                                const std::function<bool()> &cancelled);
} // namespace GlobalModule
