#pragma once

#include "submitter/GuidedSubmissions.h"

#include <QWidget>

class Keywords;
class QLabel;
class QLineEdit;
class TextBox;
struct GuidedEngine;
struct PageHead;

/// "3. Submission Assistant": the dates and texts of one address at one engine.
class GuidedAssistantPage : public QWidget {
    Q_OBJECT
public:
    explicit GuidedAssistantPage(QWidget *parent = nullptr);

    void SetEditable(bool editable);
    void Show(const GuidedEngine &engine, const GuidedValues &values);
    /// What the fields hold, if that has changed since Show or the last call. A date that
    /// would be refused changes nothing.
    std::optional<GuidedValues> TakeChanges();
    static QString DateText(double date);

    /// Whether the user agrees to have the texts taken from that page.
    bool ConfirmAutoFill(const QString &url) const;
    /// Tells of each text that the page lacks.
    void AutoFill(const PageHead &head, const QString &url);

    Keywords *KeywordsControl() const { return KeywordsGuided; }
    bool WarnedGuidedLimit() const { return m_bWarnedGuidedLimit; }
    void SetWarnedGuidedLimit(bool warned) { m_bWarnedGuidedLimit = warned; }

signals:
    void AutoFillRequested();
    void DateAccepted();
    /// The page has to come into view: the caret returns to the date.
    void DateRefused();

private:
    QWidget *BuildComments();
    GuidedValues Entered() const;
    std::optional<double> AcceptableDate(const QLineEdit *box) const;
    void ValidateDate(QLineEdit *box);
    void KeywordsGuided_ExceededLimit(int LimitField, int LimitType, int nMaxAllowed);

    GuidedValues m_taken;
    bool m_bWarnedGuidedLimit = false;

    QLabel *lblEngine;
    QLineEdit *txtFirstSubmitDate;
    QLineEdit *txtLastSubmitDate;
    Keywords *KeywordsGuided;
    TextBox *txtComments;
};
