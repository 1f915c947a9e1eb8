#pragma once

#include <QString>

/// Analyses a page of the sample site, and leaves page and mission for the user to go on with.
/// The report's path; empty, after saying why, when there is none.
QString CriticiseSamplePage();
