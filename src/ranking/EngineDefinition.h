#pragma once

#include "engines/URLModule.h"
#include "platform/CommonProcs.h"
#include "platform/TextFunctions.h"

/// An engine's definition, item by item in the kind that the item has.
class EngineDefinition {
public:
    explicit EngineDefinition(const QString &packName)
        : m_packName(packName)
    {
    }
    QString Text(const QString &item, const QString &defaultText = {}) const
    {
        return URLModule::GetEngineValue(m_packName, item, defaultText);
    }
    double Number(const QString &item, const QString &defaultText = QStringLiteral("0")) const
    {
        return TextFunctions::Val(Text(item, defaultText));
    }
    int WholeNumber(const QString &item, const QString &defaultText = QStringLiteral("0")) const
    {
        return TextFunctions::ToInt16(Number(item, defaultText));
    }
    bool Boolean(const QString &item) const
    {
        return CommonProcs::TextToBoolean(Text(item, QStringLiteral("0")));
    }
    /// The engine's value, or the one for all engines.
    QString TextOrGlobal(const QString &item, const QString &defaultText = {}) const
    {
        const QString value = Text(item);
        return value.isEmpty() ? URLModule::GetEngineValue(QStringLiteral("Global"), item, defaultText)
                               : value;
    }

private:
    QString m_packName;
};
