#pragma once

#include <QTemporaryDir>

/// What cmake --install makes of this build, in an empty folder that every user may read.
class Installation {
public:
    /// `staged`: as a package is made, with DESTDIR and the prefix /usr.
    explicit Installation(bool staged = false);

    QString Prefix() const { return m_prefix; }
    QString File(const QString &name) const { return m_prefix + u'/' + name; }

private:
    QTemporaryDir m_folder;
    QString m_prefix;
};
