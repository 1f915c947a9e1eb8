#pragma once

#include <QString>

/// An engine's figures as its properties show them. What is no number shows as it is.
namespace EngineFigures {
/// The figure may be followed by a remark.
QString LinkPopularity(const QString &popularity);
QString AlexaRating(const QString &rating);
} // namespace EngineFigures
