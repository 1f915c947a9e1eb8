#pragma once

#include "platform/KeyedDataFile.h"

#include <QStringList>

/// The keyword lists that the user saved under names, for every mission.
class KeywordLists {
public:
    /// Throws RunTimeError when there are lists that cannot be read: saving would replace them.
    KeywordLists();

    /// In the order in which they were first saved.
    QStringList Names() const;
    /// In any letter case.
    bool Has(const QString &name) const;
    QString Keywords(const QString &name) const;
    int Source(const QString &name) const; ///< KeywordSource
    double Modified(const QString &name) const;

    void Save(const QString &name, const QString &keywords, int source);
    void Delete(const QString &name);

private:
    void Load();

    KeyedDataFile m_file;
};
