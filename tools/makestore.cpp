#include "core/CDataStore.h"
#include "core/DefinitionItems.h"
#include "platform/AppInfo.h"
#include "platform/CommonProcs.h"
#include "platform/KeyedDataFile.h"

#include <QFile>
#include <QFileInfo>
#include <QRegularExpression>

#include <algorithm>
#include <cstdio>
#include <span>

using namespace Qt::StringLiterals;

namespace {

struct Source {
    QString File;
    int Line = 0;

    [[noreturn]] void Fail(const QString &problem) const
    {
        throw RunTimeError(ErrorNumber::InvalidCall, u"makestore"_s,
                           u"%1:%2: %3"_s.arg(File).arg(Line).arg(problem));
    }
};

struct Value {
    QString Name;
    QString Text;
    Source Place;
};

struct Section {
    QString Name;
    QList<Value> Values;
};

QString ReadSource(const QString &path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        throw RunTimeError(ErrorNumber::FileNotFound, u"makestore"_s,
                           u"%1: %2"_s.arg(path, file.errorString()));
    return QString::fromUtf8(file.readAll()).remove(u'\r');
}

/// A section with the value "Each" stands for one for each line of it: {1}, {2} ... are the line's parts.
QList<Section> Expanded(Section section)
{
    const auto each = std::ranges::find(section.Values, u"Each"_s, &Value::Name);
    if (each == section.Values.end())
        return {section};
    const QStringList lines = each->Text.split(u"\r\n"_s);
    section.Values.erase(each);
    QList<Section> sections;
    for (const QString &line : lines) {
        const auto fill = [parts = line.split(u'|')](QString &text) {
            for (qsizetype i = 0; i < parts.size(); ++i)
                text.replace(u"{%1}"_s.arg(i + 1), parts[i]);
        };
        fill(sections.emplaceBack(section).Name);
        for (Value &value : sections.last().Values)
            fill(value.Text);
    }
    return sections;
}

/// Reads "[section]", "name = value" and, below "name =", the lines of a longer value.
QList<Section> ReadSections(const QString &path)
{
    QList<Section> sections{{}};
    Source place{path};
    bool firstLineOfValue = false;
    for (const QString &line : ReadSource(path).split(u'\n')) {
        ++place.Line;
        QList<Value> &values = sections.last().Values;
        if (line.startsWith("  "_L1)) {
            if (values.isEmpty())
                place.Fail(u"a line of no value"_s);
            QString &text = values.last().Text;
            if (!firstLineOfValue)
                text += u"\r\n"_s;
            text += line.mid(2);
            firstLineOfValue = false;
            continue;
        }
        if (line.isEmpty() || line.startsWith(u'#'))
            continue;
        const qsizetype equals = line.indexOf(u'=');
        if (line.startsWith(u'[') && line.endsWith(u']')) {
            sections.append({line.mid(1, line.size() - 2), {}});
        } else if (equals > 0) {
            const qsizetype start = equals + (line.mid(equals + 1, 1) == u" "_s ? 2 : 1);
            values.append({line.left(equals).trimmed(), line.mid(start), place});
            firstLineOfValue = values.last().Text.isEmpty();
        } else {
            place.Fail(u"neither a section nor a value"_s);
        }
    }
    QList<Section> expanded;
    for (const Section &section : std::as_const(sections))
        expanded += Expanded(section);
    return expanded;
}

using Items = std::span<const DefinitionItem>;

/// What the store's definitions may say; nothing for a store of another kind.
Items ItemsOf(const QString &store)
{
    const QString name = QFileInfo(store).fileName();
    if (name == AppInfo::EngineStoreFileName())
        return DefinitionItems::OfEngines;
    return name == "submitter30.cfg"_L1 ? Items(DefinitionItems::OfSites) : Items();
}

bool IsNamed(const DefinitionItem &item, const QString &name)
{
    QString pattern = QRegularExpression::escape(item.Name.toString());
    if (!pattern.contains("\\#"_L1) && !pattern.contains("\\*"_L1))
        return name.compare(item.Name, Qt::CaseInsensitive) == 0;
    pattern.replace("\\#"_L1, "[0-9]+"_L1).replace("\\*"_L1, "[A-Z0-9]+"_L1);
    return QRegularExpression(QRegularExpression::anchoredPattern(pattern),
                              QRegularExpression::CaseInsensitiveOption)
        .match(name)
        .hasMatch();
}

/// No program would miss an item that is misspelt or stands where nobody looks for it.
const DefinitionItem &CheckItem(const Value &value, bool forAll, Items items)
{
    const auto item = std::ranges::find_if(items, [&](const DefinitionItem &each) {
        return each.What != DefinitionItem::Heading && IsNamed(each, value.Name);
    });
    if (item == items.end())
        value.Place.Fail(u"there is no item \"%1\"; data/README.md lists them"_s.arg(value.Name));
    if (item->Where == (forAll ? DefinitionItem::OneEngine : DefinitionItem::AllEngines))
        value.Place.Fail(u"\"%1\" belongs under %2"_s.arg(
            value.Name, forAll ? u"a name of its own"_s : u"[all engines]"_s));
    return *item;
}

/// In a list, "Name*" stands for all sections whose names begin so.
QString FullList(const QString &list, const QList<Section> &sections)
{
    QStringList names;
    for (const QString &name : list.split(u',')) {
        if (!name.endsWith(u'*')) {
            names += name;
            continue;
        }
        for (const Section &section : sections) {
            if (section.Name.startsWith(name.chopped(1)))
                names += section.Name;
        }
    }
    return names.join(u',');
}

/// A section is an engine, whose pack name begins its keys; "all engines" has keys without one.
void MakeKeyedFile(const QList<Section> &sections, const QString &target)
{
    KeyedDataFile store;
    const Items items = ItemsOf(target);
    for (const Section &section : sections) {
        const bool forAll = section.Name == u"all engines"_s;
        const QString packName = forAll ? QString() : CommonProcs::MakeSafeName(section.Name);
        for (const Value &value : section.Values) {
            const bool isList =
                !items.empty() && CheckItem(value, forAll, items).What == DefinitionItem::Names;
            if (store.HasValue(packName + value.Name))
                value.Place.Fail(u"\"%1\" is there already"_s.arg(value.Name));
            store.SetValue(packName + value.Name, isList ? FullList(value.Text, sections) : value.Text);
        }
    }
    store.Save(target);
}

/// The section "all records" is none itself: the records behind it get those of its fields that
/// they lack.
void MakeRecordStore(const QList<Section> &sections, const QString &target)
{
    CDataStore store;
    store.SetFileName(target);
    QList<Value> shared;
    for (const Section &section : sections) {
        if (section.Name == u"all records"_s) {
            shared = section.Values;
            continue;
        }
        if (!section.Name.isEmpty())
            store.AddRecord(section.Name);
        for (const Value &value : section.Values) {
            if (!store.AddField(value.Name))
                value.Place.Fail(u"no record for \"%1\", or it is there already"_s.arg(value.Name));
            store.SetFieldValue(value.Text);
        }
        for (const Value &value : std::as_const(shared)) {
            if (store.AddField(value.Name))
                store.SetFieldValue(value.Text);
        }
    }
    if (!store.Save(true, true))
        throw RunTimeError(ErrorNumber::DeviceError, u"makestore"_s, u"Cannot write %1."_s.arg(target));
}

/// The rows that share the first one's meaning, as one row of a table in Markdown.
QString ReferenceRow(Items rows)
{
    static const QStringList kinds{u""_s,       u"text"_s,    u"address"_s,  u"HTML"_s,
                                   u"names"_s,  u"lines"_s,   u"patterns"_s, u"rules"_s,
                                   u"number"_s, u"seconds"_s, u"days"_s,     u"switch"_s};
    const DefinitionItem &first = rows.front();
    QStringList names;
    QStringList defaults;
    for (const DefinitionItem &item : rows) {
        names
            << (item.Where == DefinitionItem::AllEngines ? u"*`%1`*"_s : u"`%1`"_s).arg(item.Name.toString());
        if (!item.Default.isEmpty())
            defaults << u"`%1`"_s.arg(item.Default.toString());
    }
    if (first.Where == DefinitionItem::EngineOrAll)
        names << u"*also for all*"_s;
    defaults.removeDuplicates();
    QStringList cells{names.join(", "_L1), kinds.at(first.What), defaults.join(", "_L1),
                      first.Meaning.toString()};
    cells.replaceInStrings(u"|"_s, u"\\|"_s);
    return "| "_L1 + cells.join(" | "_L1) + " |\n"_L1;
}

QString Reference(Items items)
{
    QString text;
    for (auto row = items.begin(); row != items.end();) {
        const auto next = std::find_if(row + 1, items.end(), [](const DefinitionItem &item) {
            return item.What == DefinitionItem::Heading || !item.Meaning.isEmpty();
        });
        if (row->What == DefinitionItem::Heading) {
            text += "\n### "_L1 + row->Name.toString() + "\n\n"_L1;
            if (!row->Meaning.isEmpty())
                text += row->Meaning.toString() + "\n\n"_L1;
            text += "| item | kind | default | meaning |\n|---|---|---|---|\n"_L1;
        } else {
            text += ReferenceRow({row, next});
        }
        row = next;
    }
    return text;
}

} // namespace

/// makestore STORE SOURCE...: makes a data file from its readable sources, a record store
/// for the endings "dat" and "smis", else one of keys and values.
/// makestore --items: prints the tables of data/README.md.
int main(int argc, char **argv)
{
    try {
        if (argc == 2 && qstrcmp(argv[1], "--items") == 0) {
            const QString text = Reference(DefinitionItems::OfEngines) + Reference(DefinitionItems::OfSites);
            std::fputs(text.toUtf8().constData(), stdout);
            return 0;
        }
        if (argc < 3)
            throw RunTimeError(ErrorNumber::InvalidCall, u"makestore"_s,
                               u"usage: makestore STORE SOURCE..."_s);
        const QString target = QFile::decodeName(argv[1]);
        QList<Section> sections;
        for (int i = 2; i < argc; ++i)
            sections += ReadSections(QFile::decodeName(argv[i]));
        const QString ending = CommonProcs::GetFileExtension(target);
        if (ending == u"dat"_s || ending == u"smis"_s)
            MakeRecordStore(sections, target);
        else
            MakeKeyedFile(sections, target);
        return 0;
    } catch (const std::exception &error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
