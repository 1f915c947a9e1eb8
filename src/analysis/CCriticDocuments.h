#pragma once

#include "analysis/CCriticDocument.h"

#include <memory>

/// The pages of one analysis. A `documentType` is one of CriticDocumentType.
class CCriticDocuments {
public:
    using List = QList<std::shared_ptr<CCriticDocument>>;

    explicit CCriticDocuments(const CriticPhrase &phrase);

    /// Has no areas until a page was measured into it.
    CCriticDocument &MainDocument() const { return *m_main; }
    const List &ComparisonDocuments() const { return m_comparison; }
    const List &TopXXDocuments() const { return m_topPages; }
    /// One more comparison page or top page.
    CCriticDocument &NewDocument(int documentType);
    /// Made anew at each call, of copies.
    std::shared_ptr<CCriticDocument> AverageDocument(int documentType) const;
    /// The main page, the comparison pages and the top pages; where a kind has several, their
    /// average follows them.
    List NewEnum() const;
    void RemoveAreaItems(int areaTypeBitmap);

    QString MaxKeywordRepeat(int documentType) const;
    // "Yes" or "No" for one page, a percentage for several
    QString UsesHiddenText(int documentType) const;
    QString UsesHiddenInput(int documentType) const;
    QString UsesMetaRefresh(int documentType) const;
    QString UsesFrames(int documentType) const;
    QString UsesControls(int documentType) const;
    QString UsesJavaScript(int documentType) const;
    QString UsesVBScript(int documentType) const;

private:
    List OfType(int documentType) const;
    QString Uses(int documentType, int CCriticDocument::*feature) const;

    std::shared_ptr<CCriticDocument> m_main;
    List m_comparison;
    List m_topPages;
};
