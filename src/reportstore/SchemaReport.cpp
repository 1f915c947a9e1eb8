/*
 * Defines the tables of a report's own database: its data rows, help text and configuration.
 * LL_Data lists only the columns common to all reports; the header declares DataTableOf for the
 * table of a particular report.
 */
#include "reportstore/Schema.h"

#include "reportstore/SchemaTypes.h"

using namespace Qt::StringLiterals;

namespace {
const QString Module = u" (DBBuilder_LLDataObjects)"_s;
} // namespace

namespace Schema {

// Only RowID is unique. A period written twice is stored twice, so its old rows have to be deleted
// before new ones replace them.
const Table Data{
    u"LL_Data"_s,
    u"CreateDataTable"_s + Module,
    {{u"RowID"_s, Identity, u"Identity Column"_s},
     {u"PeriodType"_s, Text + NotNull, u"PeriodType: daily, weekly, monthly, quarterly, yearly"_s},
     {u"PeriodStartDate"_s, Date + NotNull,
      u"Bucket IE: Jan 2004 (monthly data) = 1/1/2004; Aug 2, 2004 (daily data) = 8/2/2004 "_s},
     {u"DateRange"_s, Text + NotNull,
      u"Bucket IE: Jan 2004 (monthly data) = 1/1/2004; Aug 2, 2004 (daily data) = 8/2/2004 "_s},
     {u"isRolledUp"_s, Boolean + NotNull, u"Replaces KPI: "_s},
     {u"DimensionDepth"_s, Integer + NotNull,
      u"Replaces KPI data: if dept 0 is rollup total for bucket "_s}}};

const Table Help{
    u"LL_Help"_s, u"CreateHelpTable"_s + Module, {{u"HelpText"_s, Text + NotNull, u"Identity Column"_s}}};

// Value is NOT NULL, so a key without a value needs an empty text. No key covers Section and Key.
const Table ReportConfig{u"LL_ReportConfig"_s,
                         u"CreateConfigTable"_s + Module,
                         {{u"Section"_s, Text + NotNull, u"section name from config file"_s},
                          {u"Key"_s, Text + NotNull, u"key name from config file"_s},
                          {u"Value"_s, Text + NotNull, u"key value from config file"_s}}};

} // namespace Schema
