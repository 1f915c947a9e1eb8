#include "critic/NoiseWords.h"

#include "core/GlobalModule.h"
#include "critic/CriticEngine.h"

using namespace Qt::StringLiterals;
using GlobalModule::UserStore;

namespace {
const QString StoreKey = u"NoiseWords"_s;
const QString LineEnd = u"\r\n"_s;

QStringList Comparable(QStringList words)
{
    for (QString &word : words)
        word = word.trimmed().toLower();
    words.sort();
    return words;
}
} // namespace

NoiseWords NoiseWords::Stored()
{
    if (!UserStore.HasValue(StoreKey))
        return {};
    return {GlobalModule::Split(UserStore.GetText(StoreKey), LineEnd).mid(1)};
}

void NoiseWords::Store() const
{
    if (Own)
        UserStore.SetValue(StoreKey, Own->join(LineEnd));
    else
        UserStore.DeleteValue(StoreKey);
    UserStore.Save();
}

QStringList NoiseWords::For(const CriticEngine &engine) const
{
    return Own ? *Own : engine.NoiseWords();
}

void NoiseWords::Choose(const QStringList &words, const CriticEngine &engine)
{
    Own = words;
    if (Comparable(words) == Comparable(engine.NoiseWords()))
        Own.reset();
}
