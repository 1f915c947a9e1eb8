#pragma once

#include <QStringList>

#include <optional>

/// How many addresses a day the submitter sends to a site: the maker's recommendation, or
/// the user's own number, which the user store keeps.
namespace SubmissionLimits {
int Recommended(const QString &engine);
std::optional<int> Custom(const QString &engine);
inline int Current(const QString &engine)
{
    return Custom(engine).value_or(Recommended(engine));
}
/// No limit brings the recommended one back.
void SetCustom(const QString &engine, std::optional<int> limit);
/// What the user typed as a limit, when it is one.
std::optional<int> ReadLimit(const QString &text);

/// Whether the name is that of a submission site, or of an engine that one feeds.
bool IsSubmitterEngine(const QString &name);

/// The choices of a limit, ascending, and "Custom..." at the end.
class Choices {
public:
    Choices() = default;
    explicit Choices(const QString &engine);

    QStringList Texts() const;
    int Current() const { return m_current; }
    bool IsCustomItem(int index) const { return index == m_entries.size(); }
    int LimitAt(int index) const { return m_entries.at(index).Limit; }
    bool IsRecommended(int index) const { return m_entries.at(index).Kind == RecommendedEntry; }

private:
    enum EntryKind { Plain, RecommendedEntry, CustomEntry };
    struct Entry {
        int Limit;
        EntryKind Kind;
    };
    /// Marks the entry of that limit, or inserts one; returns its index.
    int Place(int limit, EntryKind kind);

    QList<Entry> m_entries;
    int m_current = -1;
};
} // namespace SubmissionLimits
