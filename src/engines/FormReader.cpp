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

/// Where the tag that is open at the position ends, its ">" included.
qsizetype TagEnd(const QString &text, qsizetype position)
{
    const qsizetype end = text.indexOf(u'>', position);
    return end < 0 ? text.size() : end + 1;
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

QList<FormReader::Field> ReadFields(const QString &text, const QString &upper, qsizetype begin, qsizetype end)
{
    using FormReader::Field;
    static const std::pair<QString, Field::Kind> openers[] = {
        {u"<INPUT"_s, Field::Input}, {u"<SELECT"_s, Field::Select}, {u"<TEXTAREA"_s, Field::TextArea}};
    const QString option = u"<OPTION"_s;

    QList<Field> fields;
    for (qsizetype place = upper.indexOf(u'<', begin); place >= 0 && place < end;
         place = upper.indexOf(u'<', place + 1)) {
        const QStringView rest = QStringView(upper).mid(place);
        for (const auto &[opener, kind] : openers) {
            if (!rest.startsWith(opener))
                continue;
            const qsizetype tagBegin = place + opener.size();
            Field field{kind, CleanTag(text, tagBegin, TagEnd(text, tagBegin)), {}};
            if (!field.Name().isEmpty())
                fields.append(field);
        }
        if (rest.startsWith(option) && !fields.isEmpty() && fields.last().What == Field::Select
            && fields.last().FirstOption.isNull()) {
            const qsizetype tagBegin = place + option.size();
            fields.last().FirstOption = CleanTag(text, tagBegin, TagEnd(text, tagBegin));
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
    Places markers(cs == Qt::CaseSensitive ? page : upper,
                   cs == Qt::CaseSensitive ? marker : UpperCaseText(marker));

    for (qsizetype place = upper.indexOf(opener); place >= 0;) {
        const qsizetype begin = place + opener.size();
        const qsizetype end = closers.From(begin);
        const qsizetype tagEnd = std::min(end, tagEnds.From(begin) + 1);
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
