#pragma once

#include "keywords/SubmissionTexts.h"

#include <QWidget>

class QLabel;
class QLineEdit;
class QVBoxLayout;
class TextBox;

/// The keywords, title and description that a submission sends, with their figures. What
/// is longer than the site takes stands in red.
class Keywords : public QWidget {
    Q_OBJECT
public:
    enum Field { Title = 0, DescriptionField = 1 };

    explicit Keywords(QWidget *parent = nullptr);

    /// One a line.
    QString KeywordLines() const;
    void SetKeywords(const QString &sKeywords);
    QString WebSiteTitle() const;
    void SetWebSiteTitle(const QString &sWebSiteTitle);
    QString Description() const;
    void SetDescription(const QString &sDescription);
    bool IsEmpty() const;
    void Clear();
    void CopyFrom(const Keywords &other);

    // 0 is no limit.
    int MaxTitleChars() const { return m_titleLimit.MaxChars; }
    void SetMaxTitleChars(int nMaxTitleChars);
    int MaxTitleWords() const { return m_titleLimit.MaxWords; }
    void SetMaxTitleWords(int nMaxTitleWords);
    int MaxDescriptionChars() const { return m_descriptionLimit.MaxChars; }
    void SetMaxDescriptionChars(int nMaxDescriptionChars);
    int MaxDescriptionWords() const { return m_descriptionLimit.MaxWords; }
    void SetMaxDescriptionWords(int nMaxDescriptionWords);
    /// Cuts title and description to their limits.
    void ApplyLimits();

    /// Figures, colours and events anew.
    void UpdateStatus();
    /// Gives the room below the keyword column to a widget of the host.
    void SetBelowKeywords(QWidget *widget);

    TextBox *KeywordsControl() const { return txtKeywords; }
    QLineEdit *WebSiteTitleControl() const { return txtTitle; }
    TextBox *DescriptionControl() const { return txtDescription; }

signals:
    void Change();
    /// With every change while the text is too long. LimitType: SubmissionTexts::Limit::Type.
    void ExceededLimit(int LimitField, int LimitType, int nMaxAllowed);

private:
    void txtKeywords_Change();
    void txtTitle_Change();
    void txtDescription_Change();
    QString Figures(int textNumber, const QString &defaultText, const QString &text) const;
    void CheckLimit(Field field, const SubmissionTexts::Limit &limit, const QString &text, QWidget *box);

    SubmissionTexts::Limit m_titleLimit;
    SubmissionTexts::Limit m_descriptionLimit;

    TextBox *txtKeywords;
    QLabel *lblKeywordCount;
    QLineEdit *txtTitle;
    QLabel *lblTitleInfo;
    TextBox *txtDescription;
    QLabel *lblDescriptionInfo;
    QVBoxLayout *m_keywordColumn;
};
