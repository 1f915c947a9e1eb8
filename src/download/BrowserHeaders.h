#pragma once

#include <QStringList>

class HttpXObject;

/// Adds what a browser would send for the request's address, but for the lines named in
/// `without`. An engine's name brings the headers of its definition.
void AddBrowserHeaders(HttpXObject &http, const QString &engine, const QStringList &without);
