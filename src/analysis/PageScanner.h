#pragma once

#include "analysis/HiddenTextTest.h"
#include "analysis/KeywordCounter.h"

#include <optional>

/// Reads a page once from left to right: tells the counter which text belongs to which area, and
/// notes on the document what the page uses. It is no parser and builds no tree.
class PageScanner {
public:
    PageScanner(const QString &page, CCriticDocument &document, KeywordCounter &counter);

    void PARSEMAINLOOP();

private:
    /// The tag that was cut last.
    struct Tag {
        qsizetype Start = 0;
        QStringView Name; ///< in capitals; that of an end tag begins with "/"
        QStringView Whole; ///< in capitals
    };

    bool IsMarkup(qsizetype at) const;
    void ReadText();
    void ReadComment();
    void CutTag();
    qsizetype EndOfTag(qsizetype from) const;
    std::optional<QStringView> Attribute(QStringView name) const;
    bool AttributeIs(QStringView name, QStringView value) const;
    qsizetype Find(QStringView marker);
    std::optional<QStringView> SkipContent(QStringView endTag);

    void ReadTag();
    void ReadOtherTag();
    void CheckColours();
    void Html();
    void NoteLanguage();
    void EndOfHtml();
    void Head();
    void EndOfHead();
    void Body();
    void Heading();
    void EndOfHeading();
    void Relation();
    void Frame();
    void Object();
    void Input();
    void Option();
    void Meta();
    void Title();
    void Svg();
    void EndOfSvg();
    void Style();
    void Script();
    void Anchor();
    void Link();
    void EndOfAnchor();
    void Picture();
    void Image();
    void LanguageAttribute();

    void Flush(int areaType);
    void Flush();
    void HandOver(std::optional<QStringView> text, int areaType);

    const QStringView m_page;
    const QString m_capitals; ///< the page, at the same positions
    CCriticDocument &m_document;
    KeywordCounter &m_counter;
    HiddenTextTest m_hiddenText;
    QList<QStringView> m_missing; ///< markers that the rest of the page does not hold

    qsizetype m_lParsePos = 0;
    Tag m_tag;
    QString m_sPendingText;
    QStringView m_openHeading; ///< its tag's name
    qsizetype m_headingStart = 0;
    bool m_bHeadingArea = false; ///< a link has cut the open heading into pieces
    bool m_bInAnchor = false;
    int m_svgDepth = 0;
};
