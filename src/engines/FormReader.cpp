#include "engines/FormReader.h"

#include "engines/EngineText.h"
#include "engines/PageForms.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/TextFunctions.h"

using namespace Qt::StringLiterals;
using CommonModule::UpperCaseText;

namespace {

QString Attribute(const QString &tag, const QString &name)
{
    return MissionModule::DecodeAttributeText(MissionModule::ParseAttribute(tag, name));
}

/// Finds a text again and again from growing positions, without looking twice at any part.
class Places {
public:
    Places(QStringView text, const QString &wanted)
        : m_text(text)
        , m_wanted(wanted)
        , m_place(text.indexOf(wanted))
    {
    }

    /// The text's end when there is none.
    qsizetype From(qsizetype position)
    {
        if (m_place >= 0 && m_place < position)
            m_place = m_text.indexOf(m_wanted, position);
        return m_place < 0 ? m_text.size() : m_place;
    }

private:
    const QStringView m_text;
    const QString m_wanted;
    qsizetype m_place;
};

QString CleanTag(const QString &text, qsizetype begin, qsizetype end)
{
    return TextFunctions::Trim(text.mid(begin, end - begin).replace(u'\n', u' ').remove(u'\r'));
}

enum class Opener { Input, Select, TextArea, Option };

struct OpenTag {
    Opener What;
    qsizetype Place;
    qsizetype Begin; ///< behind its name
};

QList<OpenTag> OpenTags(const QString &upper, qsizetype begin, qsizetype end)
{
    static const std::pair<QString, Opener> openers[] = {{u"<INPUT"_s, Opener::Input},
                                                         {u"<SELECT"_s, Opener::Select},
                                                         {u"<TEXTAREA"_s, Opener::TextArea},
                                                         {u"<OPTION"_s, Opener::Option}};
    QList<OpenTag> tags;
    for (qsizetype place = upper.indexOf(u'<', begin); place >= 0 && place < end;
         place = upper.indexOf(u'<', place + 1)) {
        for (const auto &[text, opener] : openers) {
            if (QStringView(upper).sliced(place).startsWith(text))
                tags.append({opener, place, place + text.size()});
        }
    }
    return tags;
}

QList<FormReader::Field> ReadFields(const QString &text, const QString &upper, qsizetype begin, qsizetype end)
{
    using FormReader::Field;
    const QList<OpenTag> tags = OpenTags(upper, begin, end);
    QList<Field> fields;
    for (qsizetype i = 0; i < tags.size(); ++i) {
        const OpenTag &tag = tags.at(i);
        // One that is never closed ends where the next one begins.
        const qsizetype limit = i + 1 < tags.size() ? tags.at(i + 1).Place : text.size();
        const qsizetype close = QStringView(text).first(limit).indexOf(u'>', tag.Begin);
        const QString source = CleanTag(text, tag.Begin, close < 0 ? limit : close + 1);
        if (tag.What != Opener::Option) {
            const Field field{Field::Kind(tag.What), source, {}};
            if (!field.Name().isEmpty())
                fields.append(field);
        } else if (!fields.isEmpty() && fields.last().What == Field::Select
                   && fields.last().FirstOption.isNull()) {
            fields.last().FirstOption = source;
        }
    }
    return fields;
}

} // namespace

namespace FormReader {

QString Field::Name() const
{
    return Attribute(Tag, u"NAME"_s);
}

QString Field::Value() const
{
    return Attribute(What == Select ? FirstOption : Tag, u"VALUE"_s);
}

QString Field::Type() const
{
    return UpperCaseText(MissionModule::ParseAttribute(Tag, u"TYPE"_s));
}

bool Field::Holds(QLatin1StringView upperCaseWord) const
{
    return UpperCaseText(Tag).contains(upperCaseWord);
}

QString Form::Action() const
{
    return Attribute(Tag, u"ACTION"_s);
}

bool Form::IsPost() const
{
    return MissionModule::ParseAttribute(Tag, u"METHOD"_s).startsWith("POS"_L1, Qt::CaseInsensitive);
}

std::optional<Form> Find(const QString &page, const QString &marker, Qt::CaseSensitivity cs, Target target)
{
    const QString opener = u"<FORM"_s;
    const QString upper = UpperCaseText(page);
    Places closers(upper, u"</FORM"_s);
    Places tagEnds(upper, u">"_s);
    Places openers(upper, opener);
    Places markers(cs == Qt::CaseSensitive ? page : upper,
                   cs == Qt::CaseSensitive ? marker : UpperCaseText(marker));

    for (qsizetype place = upper.indexOf(opener); place >= 0;) {
        const qsizetype begin = place + opener.size();
        const qsizetype end = closers.From(begin);
        const qsizetype tagEnd = std::min({end, tagEnds.From(begin) + 1, openers.From(begin)});
        const bool named = marker.isEmpty() || markers.From(begin) + marker.size() <= end;
        if (named
            && (target == Optional || QStringView(upper).mid(begin, tagEnd - begin).contains("ACTION"_L1)))
            return Form{CleanTag(page, begin, tagEnd), ReadFields(page, upper, tagEnd, end)};
        place = upper.indexOf(opener, end == page.size() ? begin : end);
    }
    return {};
}

QString Encode(const QString &text, int codePage)
{
    QString encoded = CommonProcs::UrlEncode(text, false, {}, codePage);
    return encoded.replace("%20"_L1, "+"_L1);
}

QString Template(const QString &address, const QStringList &pairs)
{
    QString result = address;
    if (!pairs.isEmpty()) {
        if (!result.contains(u'?'))
            result += u'?';
        else if (!result.endsWith(u'?') && !result.endsWith(u'&'))
            result += u'&';
    } else if (result.endsWith(u'?')) {
        result.chop(1);
    }
    result += pairs.join(u'&');
    return result.replace(u' ', u'+');
}

} // namespace FormReader
