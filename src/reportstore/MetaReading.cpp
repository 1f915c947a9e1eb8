/*
 * Reads the lines of a meta file into a Meta object. One loop takes lines off the front of a list
 * and passes them on by their first field: status, section heading, table value or report value.
 * The section readers take their own lines from the same list, so the loop goes on behind them.
 * Table values go to the table begun last, so its heading has to come before them. Contradictory
 * values are recorded in the Meta's Error, while a file that breaks off in a section or lacks a
 * table is raised as a failure.
 */
#include "reportstore/Meta.h"

#include "platform/CommonProcs.h"
#include "reportstore/CommonFunctions.h"
#include "reportstore/DBBuilder.h"
#include "reportstore/Failures.h"
#include "reportstore/FieldValues.h"
#include "reportstore/FileFunctions.h"
#include "reportstore/MetaFile.h"

#include <QHash>
#include <QSet>

using namespace Qt::StringLiterals;
using Failures::Raise;

namespace {
const QString StatusKey = u"statuscode"_s;
const QString MessageKey = u"errormessage"_s;

using TableSetter = std::function<void(Meta_Table &, const QString &)>;

// Binds a member to the conversion of its text, so that members of different types fit into one
// map of setters.
template <class T, class Convert> TableSetter Sets(T Meta_Table::*member, Convert convert)
{
    return [=](Meta_Table &table, const QString &value) { table.*member = convert(value); };
}

// An unknown key gives an empty function, which tests as false; that is how Read tells table
// values from report values.
TableSetter TableSetterFor(const QString &key)
{
    using namespace FieldValues;
    // Built once, at the first call. An empty isbucketfull counts as false without being given to
    // ToTruth.
    static const QHash<QString, TableSetter> setters = {
        {u"buckettype"_s, Sets(&Meta_Table::PeriodType, std::identity())},
        {u"runtime"_s, Sets(&Meta_Table::RunTime, std::identity())},
        {u"startdate"_s, Sets(&Meta_Table::StartDate, ToDate)},
        {u"enddate"_s, Sets(&Meta_Table::EndDate, ToDate)},
        {u"isempty"_s, Sets(&Meta_Table::IsEmpty, ToTruth)},
        {u"isbucketfull"_s,
         Sets(&Meta_Table::IsBucketFull,
              [](const QString &value) { return !value.isEmpty() && ToTruth(value); })},
        {u"linecount"_s, Sets(&Meta_Table::LineCount, ToInteger)},
        {u"cfgnumtableitems"_s, Sets(&Meta_Table::CfgNumTableItems, ToInteger)},
        {u"availablenumtableitems"_s, Sets(&Meta_Table::AvailableNumTableItems, ToInteger)},
        {u"cfgnumtableitems_dim2"_s, Sets(&Meta_Table::CfgNumTableItems_Dim2, ToInteger)},
        {u"availablenumtableitems_dim2"_s, Sets(&Meta_Table::AvailableNumTableItems_Dim2, ToInteger)},
    };
    return setters.value(key);
}
} // namespace

// Being nested in Meta, it may fill the private lists. It holds references to the Meta and its
// Error, so it must not outlive them.
class Meta::FileReader {
public:
    FileReader(Meta &meta, const QStringList &lines)
        : m_meta(meta)
        , m_error(*meta.Error())
        , m_lines(lines)
    {
    }

    void Read()
    {
        while (!m_lines.isEmpty()) {
            // A line without fields gives an empty key, which matches nothing below.
            const QStringList fields = FileFunctions::getCsvFieldsArray(m_lines.takeFirst());
            const QString key = fields.value(0).trimmed().toLower();
            const QString value = fields.value(1).trimmed();
            // Repeats are treated by kind: a second status or message is an error, table values
            // are taken each time because each table brings its own, and of a report value the
            // first one stays.
            const bool isFirst = !m_seen.contains(key);
            m_seen << key;
            if (key == StatusKey || key == MessageKey)
                ReadStatus(key, value, isFirst);
            else if (key.startsWith(u'['))
                ReadSection(key);
            else if (const TableSetter set = TableSetterFor(key))
                set(CurrentTable(), value);
            else if (isFirst)
                ReadReportValue(key, value, fields.value(2));
        }
    }

private:
    // A status alone does not stop the reading, so that the message behind it can still be
    // fetched. With "statuscode,5" and then "errormessage,text", the number becomes 5, StatusCode
    // true and the description "text", and the reading ends. With status 0 the message is stored
    // and the reading goes on.
    void ReadStatus(const QString &key, const QString &value, bool isFirst)
    {
        if (!isFirst) {
            m_error.buildError(ErrorConstants::MetaCorrupt, {});
        } else if (key == StatusKey) {
            m_error.errNum = FieldValues::ToInteger(value);
            m_meta.StatusCode = m_error.errNum != 0;
            return;
        } else {
            m_error.setErrDesc(value);
        }
        // Emptying the list ends the loop in Read, so nothing more is taken from a failed export.
        if (m_error.errNum != 0)
            m_lines.clear();
    }

    void ReadReportValue(const QString &key, const QString &value, const QString &name)
    {
        static const QHash<QString, QString Meta::*> texts = {{u"characterset"_s, &Meta::CharacterSet},
                                                              {u"language"_s, &Meta::Language},
                                                              {u"weekstartday"_s, &Meta::WeekStartDay},
                                                              {u"timeperiod"_s, &Meta::TimePeriod}};
        if (texts.contains(key)) {
            m_meta.*texts[key] = value;
        } else if (key == "profile"_L1) {
            m_meta.profileguid = value;
            m_meta.ProfileName = name;
        } else if (key == "report"_L1) {
            m_meta.LrcReportGuid = value;
            // An empty GUID stays empty instead of being turned into an internal one.
            m_meta.internalreportguid =
                value.isEmpty() ? value : CommonFunctions::MakeInternalReportGuid(value);
            m_meta.ReportName = name;
        } else if (key == "iscustom"_L1) {
            // Case does not matter, and an empty value means false. Another word, such as "yes",
            // also leaves false but records the file as corrupt; the reading goes on.
            m_meta.IsCustom = value.toLower() == "true"_L1;
            if (!m_meta.IsCustom && !value.isEmpty() && value.toLower() != "false"_L1)
                m_error.buildError(ErrorConstants::MetaCorrupt, {});
        }
    }

    void ReadSection(const QString &key)
    {
        // Tables must be numbered without gaps: with one table read, "[table_2]" begins the next,
        // while "[table_3]" matches nothing and is passed over. A new table is DAILY until a
        // buckettype says otherwise. Row marks must belong to the latest table; without a table
        // "[row_1]" is still matched, so that CurrentTable raises the failure instead of the
        // section being skipped.
        const qsizetype tables = m_meta.m_tables.size();
        if (key == u"[table_%1]"_s.arg(tables + 1))
            m_meta.m_tables.emplace_back(new Meta_Table(&m_meta))->PeriodType = u"DAILY"_s;
        else if (key == "[column_1]"_L1)
            ReadColumns();
        else if (key == u"[row_%1]"_s.arg(qMax(tables, 1)))
            ReadRowMarks(CurrentTable());
    }

    void ReadColumns()
    {
        // An empty line ends the section. It has to be there: if the file ends first, NextLine
        // raises.
        for (QString line; !(line = NextLine()).isEmpty();) {
            if (line.startsWith("ItemNumber"_L1))
                continue;
            auto *column = new Meta_Column(&m_meta);
            column->Add(line, &m_error);
            // Tested after Add has read the line. A dynamic column is not listed, so it has no
            // position and gets no field name below.
            if (!column->IsDynamic)
                m_meta.m_columns << column;
        }
        // Captions in such a script would leave nothing of a name.
        const bool byGuid = CommonFunctions::isDoubleByteCharSet(m_meta.CharacterSet);
        QStringList captions;
        for (const Meta_Column *column : m_meta.Columns())
            captions << (byGuid ? column->ColumnGuid : column->LocalizedName);
        // The names are made in one call because they must differ across the whole list. They are
        // handed out by position, so captions and names have to keep the order of the columns.
        QStringList names = DBBuilder::UniqueFieldNames(captions);
        for (Meta_Column *column : m_meta.Columns())
            column->DBFieldName = names.takeFirst();
    }

    void ReadRowMarks(Meta_Table &table)
    {
        // The end of the file closes this section as an empty line does, but not straight after
        // the heading: the first line is fetched without a test, and NextLine raises if there is
        // none.
        for (QString line = NextLine(); !line.isEmpty(); line = m_lines.isEmpty() ? QString() : NextLine())
            table.AddRow(line);
    }

    QString NextLine()
    {
        if (m_lines.isEmpty())
            Raise(ErrorNumber::PastEndOfFile, u"The meta file ends inside a section."_s);
        return m_lines.takeFirst();
    }

    // The table begun last, to which values and row marks belong.
    Meta_Table &CurrentTable() const
    {
        if (m_meta.m_tables.isEmpty())
            Raise(ErrorNumber::ObjectNotSet,
                  u"The meta file tells of a table before the first one begins."_s);
        return *m_meta.m_tables.last();
    }

    Meta &m_meta;
    ::Error &m_error;
    QStringList m_lines; ///< those still to be read
    // Lower-case keys of the lines that Read itself took; lines consumed inside a section are not
    // among them.
    QSet<QString> m_seen;
};

void Meta::setMetaDataFromMetaFile(const QString &metaFilLoc)
{
    using namespace ErrorConstants;
    // The reader appends to the lists and numbers tables by their size, so leftovers would make
    // "[table_1]" go unrecognised.
    if (!m_tables.isEmpty() || !m_columns.isEmpty())
        Raise(ErrorNumber::DuplicateKey, u"This object describes an export already."_s);
    if (!CommonProcs::FileExists(metaFilLoc)) {
        // A missing file is recorded and logged rather than raised, so the caller has to look at
        // the Error afterwards.
        Error()->buildError(MetaFileMissing, getErrorText(MetaFileMissing) + u':' + metaFilLoc);
        Error()->LogError(Error::Failure);
        return;
    }
    const QStringList lines = MetaFile(CommonFunctions::CleanPath(metaFilLoc)).Lines();
    // Checked before the reader starts: a file of two lines is recorded as corrupt and leaves the
    // fields unset.
    if (lines.size() < 3)
        Error()->buildError(
            Corruption,
            u"[%1] too few rows  for a meta file, rows=%2"_s.arg(metaFilLoc, QString::number(lines.size())));
    else
        FileReader(*this, lines).Read();
}
