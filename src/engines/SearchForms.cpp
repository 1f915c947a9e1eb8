#include "engines/PageForms.h"

#include "core/GlobalModule.h"
#include "engines/EngineClass.h"
#include "engines/EngineMacros.h"
#include "engines/FormReader.h"
#include "engines/URLModule.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/TextFunctions.h"

using namespace Qt::StringLiterals;
using FormReader::Field;

namespace {

QStringList SearchPairs(const QList<Field> &fields, int codePage)
{
    QStringList pairs;
    for (const Field &field : fields) {
        const QString name = FormReader::Encode(field.Name(), codePage) + u'=';
        const QString value = FormReader::Encode(field.Value(), codePage);
        if (field.What == Field::Select) {
            pairs.append(name + value);
            continue;
        }
        const QString type = field.Type();
        if (field.What == Field::TextArea || type == "SUBMIT"_L1 || type == "IMAGE"_L1
            || (type == "RADIO"_L1 && !field.Holds("CHECKED"_L1))
            || (type == "CHECKBOX"_L1 && !field.Holds("YES"_L1)))
            continue;
        const bool typed = type != "RADIO"_L1 && type != "CHECKBOX"_L1 && type != "HIDDEN"_L1;
        pairs.append(name + (typed && value.isEmpty() ? u"^SearchTerm^"_s : value));
    }
    return pairs;
}

QString TargetAddress(const QString &action, const QString &baseAddress)
{
    QString base = TextFunctions::Trim(baseAddress);
    if (URLModule::IsHttpUrl(action))
        base.clear();
    else if (action.startsWith("//"_L1))
        base = base.section(u'/', 0, 0);
    else if (action.startsWith(u'/') && base.endsWith(u'/'))
        base.chop(1);
    const QString address = base + action;
    const int hostBegin = address.startsWith("https://"_L1, Qt::CaseInsensitive) ? 8 : 7;
    return address.indexOf(u'/', hostBegin) < 0 ? address + u'/' : address;
}

} // namespace

namespace MissionModule {

FormTemplate ParseSearchPattern(const QString &page, const QString &baseAddress, const QString &marker,
                                int codePage)
{
    const auto form = FormReader::Find(page, marker, Qt::CaseInsensitive);
    if (!form)
        return {};
    return {
        FormReader::Template(TargetAddress(form->Action(), baseAddress), SearchPairs(form->Fields, codePage)),
        form->IsPost()};
}

bool ParseRequestMethod(const QString &page, const EngineClass &engine, const QString &marker, int searchType)
{
    if (TextFunctions::Trim(page).isEmpty())
        return false;

    const KeyedDataFile &store = searchType == GlobalModule::SubmissionSearchType
        ? GlobalModule::SubmitterEngineStore
        : GlobalModule::EngineDefinitionStore;
    const QString method = store.GetText(engine.PackName() + "RequestMethod"_L1);
    if (!method.isEmpty())
        return GlobalModule::ExpandEngineMacros(method,
                                                {.Page = page,
                                                 .EnginePackName = engine.PackName(),
                                                 .SearchType = searchType,
                                                 .Label = u"ParseRequestMethod()"_s,
                                                 .Failures = &GlobalModule::EngineErrorQueue})
            .startsWith("POS"_L1, Qt::CaseInsensitive);
    const auto form = FormReader::Find(page, marker, Qt::CaseInsensitive, FormReader::Optional);
    return form && form->IsPost();
}

QString ParseTags(QString &text, const QString &opener, const QString &required, bool keepLooking)
{
    const QString upper = CommonModule::UpperCaseText(text);
    const QString start = CommonModule::UpperCaseText(opener);
    qsizetype end = 0;
    for (qsizetype place = upper.indexOf(start); place >= 0; place = upper.indexOf(start, end)) {
        const qsizetype begin = place + start.size();
        end = upper.indexOf(u'>', begin) + 1;
        if (end == 0)
            end = text.size();
        if (QStringView(upper).mid(begin, end - begin).contains(required)) {
            const QString tag = text.mid(begin, end - begin).replace(u'\n', u' ').remove(u'\r');
            text.remove(0, end);
            return TextFunctions::Trim(tag);
        }
        if (!keepLooking)
            break;
    }
    return {};
}

QString ParseAttribute(const QString &tag, const QString &name)
{
    const auto isBlank = [](QChar character) { return character.isSpace(); };
    const qsizetype size = tag.size();
    const auto at = [&](qsizetype i) { return i < size ? tag[i] : QChar(u'>'); };

    for (qsizetype i = 0; i < size && at(i) != u'>';) {
        const qsizetype nameBegin = i;
        while (i < size && !isBlank(at(i)) && at(i) != u'=' && at(i) != u'>')
            ++i;
        const QStringView found = QStringView(tag).mid(nameBegin, i - nameBegin);
        while (isBlank(at(i)))
            ++i;
        qsizetype begin = i;
        qsizetype end = i;
        if (at(i) == u'=') {
            do
                ++i;
            while (isBlank(at(i)));
            const QChar quote = at(i);
            if (quote == u'"' || quote == u'\'') {
                begin = i + 1;
                end = tag.indexOf(quote, begin);
                if (end < 0)
                    return {};
                i = end + 1;
            } else {
                for (begin = i; i < size && !isBlank(at(i)) && at(i) != u'>';)
                    ++i;
                end = i;
            }
        } else if (i == nameBegin) {
            ++i; // no name: a stray character
        }
        if (!found.isEmpty() && TextFunctions::SameText(found, name)) {
            const QString value = tag.mid(begin, end - begin);
            return value == "/"_L1 || value == "@"_L1 ? QString() : value;
        }
    }
    return {};
}

QString GetPostData(const QString &address)
{
    QString data = address.mid(address.indexOf(u'?') + 1);
    return data.replace("%40"_L1, "@"_L1).replace("%2A"_L1, "*"_L1).replace("%2D"_L1, "-"_L1);
}

QString GetPostUrl(const QString &address)
{
    return address.section(u'?', 0, 0);
}

QString BuildRelativeURL(const EngineClass &engine, const QString &address)
{
    if (URLModule::IsHttpUrl(address) || engine.SearchURL.isEmpty())
        return address;
    return CommonProcs::CombineUrl(engine.SearchURL, address);
}

} // namespace MissionModule
