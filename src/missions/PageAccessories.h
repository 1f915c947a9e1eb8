#pragma once

#include <QStringList>

/// The pictures, style sheets and scripts beside the reports of a folder. Those that no report names are the
/// user's own.
class PageAccessories {
public:
    PageAccessories() = default;
    explicit PageAccessories(const QString &folder);

    /// Those that the page or style sheet names, each only the first time.
    QStringList NamedBy(const QString &path);

    /// What the reports of a folder show or load, and what that needs in turn.
    static QStringList Of(const QString &folder, const QStringList &reports);

private:
    QStringList m_names; ///< that nothing has named so far
};
