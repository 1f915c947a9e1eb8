#pragma once

class CSpider;
class QString;

enum class SpiderOutcome { Complete, SomePagesFailed, Cancelled };

/// Runs the spider under a dialog in which the user can cancel it.
SpiderOutcome SpiderURL(CSpider &spider, const QString &sURL, int nDepth);
