#include "core/CDataStore.h"
#include "platform/CommonProcs.h"
#include "platform/KeyedDataFile.h"

#include <QFile>

#include <cstdio>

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
    return sections;
}

/// A section is an engine, whose pack name begins its keys; "all engines" has keys without one.
void MakeKeyedFile(const QList<Section> &sections, const QString &target)
{
    KeyedDataFile store;
    for (const Section &section : sections) {
        const QString packName =
            section.Name == u"all engines"_s ? QString() : CommonProcs::MakeSafeName(section.Name);
        for (const Value &value : section.Values) {
            if (store.HasValue(packName + value.Name))
                value.Place.Fail(u"\"%1\" is there already"_s.arg(value.Name));
            store.SetValue(packName + value.Name, value.Text);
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

} // namespace

/// makestore STORE SOURCE...: makes a data file from its readable sources, a record store
/// for the endings "dat" and "smis", else one of keys and values.
int main(int argc, char **argv)
{
    try {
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
