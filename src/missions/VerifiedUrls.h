#pragma once

#include "missions/MissionDataType.h"

/// A page whose presence in the engines a mission verifies. Engines that cannot search for an
/// address are asked for the text instead.
struct URLUniqueText {
    QString URL;
    QString UniqueText;
};

namespace MissionModule {
QList<URLUniqueText> VerifiedUrls(const MissionDataType &mission);
void SetVerifiedUrls(MissionDataType &mission, const QList<URLUniqueText> &urls);

/// What the user typed, as the list holds it: without a scheme, and below the first of the
/// domains unless it names one. Nothing, after a message, when one of them is no page.
QStringList CheckUrlEntries(const QString &typed, const QString &domains);
/// A marked phrase as one line of at most that length, without a broken word at its end.
QString ToUniqueText(const QString &phrase, int maximumLength);
} // namespace MissionModule
