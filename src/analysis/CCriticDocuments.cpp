/*
 * Keeps the pages of one analysis in three groups and answers questions about a group as a whole.
 * The main page is made with the object and lends its phrase and word log choice to the pages that
 * NewDocument adds later. Averages and the yes, no or percentage answers are worked out from the
 * group that OfType returns at the moment of the call, so they reflect only what has been added
 * and measured by then.
 */
#include "analysis/CCriticDocuments.h"

#include "core/GlobalModule.h"
#include "platform/CommonModule.h"
#include "platform/SettingsFile.h"

#include <algorithm>

using namespace Qt::StringLiterals;
using namespace CriticDocumentType;

// The setting is read just here. NewDocument takes it from the main page, so one analysis cannot
// mix pages with and without word logs.
CCriticDocuments::CCriticDocuments(const CriticPhrase &phrase)
    : m_main(std::make_shared<CCriticDocument>(Main, phrase,
                                               SettingsFile::Read(u"Critic", u"CreateAreaWordLogs") == u"1"))
{
}

// A type other than Comparison lands among the top pages. The list holds pointers, so the returned
// reference stays valid when more pages are added.
CCriticDocument &CCriticDocuments::NewDocument(int documentType)
{
    List &list = documentType == Comparison ? m_comparison : m_topPages;
    list += std::make_shared<CCriticDocument>(documentType, m_main->Phrase(), m_main->CreateAreaWordLogs());
    return *list.last();
}

CCriticDocuments::List CCriticDocuments::OfType(int documentType) const
{
    switch (documentType) {
    case Main:
        return {m_main};
    case Comparison:
        return m_comparison;
    case TopPage:
        return m_topPages;
    default:
        return {};
    }
}

std::shared_ptr<CCriticDocument> CCriticDocuments::AverageDocument(int documentType) const
{
    const List pages = OfType(documentType);
    // The details of the pages are pooled by area type, not averaged here: three pages with two
    // details each for one area leave six details there, and the document is told that it stands
    // for 3 pages.
    auto average =
        std::make_shared<CCriticDocument>(documentType | Average, m_main->Phrase(), false, int(pages.size()));
    for (const auto &page : pages) {
        for (const CCriticDocumentArea &area : page->Areas()) {
            CCriticDocumentAreaDetails &details = average->Areas().Item(area.AreaType()).Details();
            details.insert(details.end(), area.Details().begin(), area.Details().end());
        }
    }
    return average;
}

CCriticDocuments::List CCriticDocuments::NewEnum() const
{
    List all;
    for (const int type : {Main, Comparison, TopPage}) {
        const List pages = OfType(type);
        all += pages;
        // The main page is a group of one, so it never gets an average.
        if (pages.size() > 1)
            all += AverageDocument(type);
    }
    return all;
}

void CCriticDocuments::RemoveAreaItems(int areaTypeBitmap)
{
    // The joined list is temporary but shares its pages by pointer, so the items vanish from the
    // real documents. Averages handed out earlier are separate and keep theirs.
    for (const auto &page : List{m_main} + m_comparison + m_topPages)
        page->Areas().RemoveItems(areaTypeBitmap);
}

QString CCriticDocuments::MaxKeywordRepeat(int documentType) const
{
    int most = 0;
    for (const auto &page : OfType(documentType)) {
        for (const CCriticDocumentArea &area : page->Areas()) {
            for (const CCriticDocumentAreaDetail &detail : area.Details())
                most = qMax(most, detail.KeywordRepeatCount);
        }
    }
    return QString::number(most);
}

QString CCriticDocuments::Uses(int documentType, int CCriticDocument::*feature) const
{
    const List pages = OfType(documentType);
    const auto users = std::ranges::count_if(pages, [&](const auto &page) { return (*page).*feature > 0; });
    // With several pages the answer is a share: 1 user among 4 pages passes 0.25 to FixPercent. A
    // single page gives Yes or No, and an empty group gives No.
    if (pages.size() > 1)
        return GlobalModule::FixPercent(double(users) / double(pages.size()));
    return users > 0 ? CommonModule::GetLocalizedText(3300, u"Yes"_s)
                     : CommonModule::GetLocalizedText(3301, u"No"_s);
}

QString CCriticDocuments::UsesHiddenText(int documentType) const
{
    return Uses(documentType, &CCriticDocument::HasHiddenText);
}

QString CCriticDocuments::UsesHiddenInput(int documentType) const
{
    return Uses(documentType, &CCriticDocument::HasHiddenInputFields);
}

QString CCriticDocuments::UsesMetaRefresh(int documentType) const
{
    return Uses(documentType, &CCriticDocument::HasMetaRefreshTag);
}

QString CCriticDocuments::UsesFrames(int documentType) const
{
    return Uses(documentType, &CCriticDocument::HasFrames);
}

QString CCriticDocuments::UsesControls(int documentType) const
{
    return Uses(documentType, &CCriticDocument::HasControls);
}

QString CCriticDocuments::UsesJavaScript(int documentType) const
{
    return Uses(documentType, &CCriticDocument::HasJScript);
}

QString CCriticDocuments::UsesVBScript(int documentType) const
{
    return Uses(documentType, &CCriticDocument::HasVBScript);
}
