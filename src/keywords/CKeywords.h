#pragma once

#include "core/CDataStore.h"

#include <QStringList>

/// Remembers for a site which pages were made for which keyword and search engine.
/// Changes are written when another site is set, and at the object's end.
class CKeywords {
public:
    CKeywords() = default;
    ~CKeywords();
    Q_DISABLE_COPY_MOVE(CKeywords)

    const QString &Domain() const { return m_domain; }
    void SetDomain(const QString &domain);
    static QString GetFileName(const QString &domain);

    void AddKeyword(const QString &keyword, const QString &page, const QString &engine);
    void DeleteKeyword(const QString &keyword, const QString &page, const QString &engine);
    /// The pages made for the keyword, for all engines when none is given.
    QStringList GetPageList(const QString &keyword, const QString &engine = {});
    QStringList GetKeywordList(const QString &page, const QString &engine = {});

private:
    bool AddEngineToPage(const QString &engine);
    void Save();

    CDataStore m_store;
    QString m_domain;
    bool m_modified = false;
};
