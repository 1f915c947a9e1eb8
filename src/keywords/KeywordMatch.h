#pragma once

#include <QString>

/// How the page critic matches its keyword. A phrase in double quotes is matched exactly,
/// so keyword and option change together. The setters return the text that tells the way
/// of matching, empty when it stays.
class KeywordMatch {
public:
    enum class Option { None, Exact, Partial, Neither };

    const QString &Keyword() const { return m_keyword; }
    Option Chosen() const { return m_option; }
    bool ExactEnabled() const { return m_exactEnabled; }
    bool PartialEnabled() const { return m_partialEnabled; }

    QString SetKeyword(const QString &keyword);
    /// The user is typing: quotes stay as they are.
    QString EditKeyword(const QString &keyword);
    QString SetExact(bool exact);
    QString SetPartial(bool partial);
    QString SetNeither(bool neither);
    /// The user chose an option: "neither" drops the quotes too, or the phrase would still
    /// be matched exactly.
    QString Choose(Option option);
    /// Engines that are not searched deeply have no partial matches.
    void EnablePartial(bool enable, const QString &engine);

private:
    QString m_keyword;
    Option m_option = Option::Neither;
    bool m_exactEnabled = true;
    bool m_partialEnabled = true;
};
