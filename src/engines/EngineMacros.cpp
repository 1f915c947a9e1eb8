#include "engines/EngineMacros.h"

#include "core/GlobalModule.h"
#include "core/MissionTexts.h"
#include "engines/EngineText.h"
#include "engines/RuleLines.h"
#include "platform/CommonModule.h"
#include "platform/RunTimeError.h"
#include "platform/TextFunctions.h"

#include <QHash>
#include <QStringBuilder>

#include <cmath>

using namespace Qt::StringLiterals;
using CommonModule::UpperCaseText;

namespace {

const QString VariableMarker = u"{@MACVAR:"_s;
const QString FunctionMarker = u"{FX:"_s;
const QString FunctionEnd = u")}"_s;

/// Looks macro variables up in one page.
class Variables {
public:
    explicit Variables(const GlobalModule::MacroContext &context)
        : m_context(context)
        , m_store(context.SearchType == GlobalModule::RankingSearchType ? GlobalModule::EngineDefinitionStore
                                                                        : GlobalModule::SubmitterEngineStore)
    {
    }

    QString Replace(const QString &rules, bool &allFound)
    {
        allFound = true;
        const QString upper = UpperCaseText(rules);
        QString result;
        qsizetype done = 0;
        for (qsizetype begin = upper.indexOf(VariableMarker); begin >= 0;
             begin = upper.indexOf(VariableMarker, done)) {
            const qsizetype nameBegin = begin + VariableMarker.size();
            const qsizetype end = rules.indexOf(u'}', nameBegin);
            if (end < 0)
                break;
            result += QStringView(rules).mid(done, begin - done);
            if (end > nameBegin) {
                const QString value = Value(rules.mid(nameBegin, end - nameBegin));
                allFound = allFound && !value.isEmpty();
                result += value;
            }
            done = end + 1;
        }
        return result += QStringView(rules).mid(done);
    }

private:
    QString Value(const QString &name)
    {
        const QString key = UpperCaseText(name);
        if (!m_values.contains(key)) {
            m_values.insert(key, {}); // while it is looked up: markers may refer back to it
            m_values.insert(key, LookUp(name));
        }
        return m_values.value(key);
    }

    QString LookUp(const QString &name)
    {
        const QStringList beginMarkers = Markers(name, u"BeginString"_s);
        const QStringList endMarkers = Markers(name, u"EndString"_s);
        if (beginMarkers.isEmpty() || endMarkers.isEmpty())
            return {};
        if (m_upperPage.isNull())
            m_upperPage = UpperCaseText(m_context.Page.toString());

        qsizetype begin = -1;
        for (const QString &marker : beginMarkers) {
            begin = m_upperPage.indexOf(marker);
            if (begin >= 0) {
                begin += marker.size();
                break;
            }
        }
        if (begin < 0)
            return Fail(name, u"_BS"_s);

        qsizetype end = -1;
        for (const QString &marker : endMarkers) {
            const qsizetype place = m_upperPage.indexOf(marker, begin);
            if (place >= 0 && (end < 0 || place < end))
                end = place;
        }
        if (end < 0)
            return Fail(name, u"_ES"_s);
        return MissionModule::ApplyStripStringRules(UpperCaseText(Item(name, u"StripString"_s)),
                                                    m_context.Page.mid(begin, end - begin).toString());
    }

    QString Item(const QString &name, const QString &item)
    {
        bool found = false;
        return Replace(m_store.GetText(m_context.EnginePackName + "MacVar"_L1 + name + item), found);
    }

    QStringList Markers(const QString &name, const QString &item)
    {
        QStringList markers;
        for (const QString &line : RuleLines::UpToEmpty(UpperCaseText(Item(name, item))))
            markers.append(MissionModule::ExpandCharCodes(line));
        return markers;
    }

    QString Fail(const QString &name, const QString &suffix) const
    {
        if (m_store.GetText(m_context.EnginePackName + "MacVar"_L1 + name + "AER"_L1) == "0"_L1)
            return {};
        const QString code = name.right(7) + suffix;
        const auto kind = m_context.SearchType == GlobalModule::RankingSearchType
            ? GlobalModule::ErrorKind::Ranking
            : GlobalModule::ErrorKind::Submission;
        if (m_context.Failures)
            m_context.Failures->append(
                GlobalModule::EngineErrorEntry(m_context.EnginePackName, code, m_context.Label, kind));
        else
            GlobalModule::SendConfigError(m_context.EnginePackName, code, m_context.Label, kind);
        return {};
    }

    const GlobalModule::MacroContext &m_context;
    const KeyedDataFile &m_store;
    QString m_upperPage;
    QHash<QString, QString> m_values;
};

/// Where a call's arguments end; a call inside them is passed over. -1 without an end.
qsizetype ArgumentsEnd(const QString &upperText, qsizetype begin)
{
    while (true) {
        const qsizetype end = upperText.indexOf(FunctionEnd, begin);
        const qsizetype inner = upperText.indexOf(FunctionMarker, begin);
        if (end < 0 || inner < 0 || end < inner)
            return end;
        begin = end + FunctionEnd.size();
    }
}

QString EvaluateFxFunctions(QString line)
{
    while (true) {
        const QString upper = UpperCaseText(line);
        const qsizetype begin = upper.indexOf(FunctionMarker);
        const qsizetype open = begin < 0 ? -1 : upper.indexOf(u'(', begin);
        const qsizetype end = open < 0 ? -1 : ArgumentsEnd(upper, open + 1);
        if (end < 0)
            return line;

        const qsizetype nameBegin = begin + FunctionMarker.size();
        const QString name = TextFunctions::Trim(upper.mid(nameBegin, open - nameBegin));
        QString arguments = upper.mid(open + 1, end - open - 1);
        if (arguments.contains(FunctionMarker))
            arguments = EvaluateFxFunctions(arguments);

        QString result;
        if (name == "EVAL"_L1)
            result = QString::number(GlobalModule::EvalEquation(arguments), 'g', 15);
        else if (name == "ISTRUE"_L1)
            result = GlobalModule::IsTrue(arguments) ? u"<True>"_s : u"<False>"_s;
        line.replace(begin, end + FunctionEnd.size() - begin, result);
    }
}

double Combine(double left, QChar operation, double right)
{
    switch (operation.unicode()) {
    case u'+':
        return left + right;
    case u'-':
        return left - right;
    case u'*':
        return left * right;
    default:
        if (right == 0)
            throw RunTimeError(ErrorNumber::DivisionByZero, u"EvalEquation"_s, u"Division by zero."_s);
        return left / right;
    }
}

/// From left to right; no operator binds more than another.
double EvaluateFlat(QStringView text)
{
    double result = 0;
    QChar operation = u'+';
    qsizetype begin = 0;
    for (qsizetype i = 0; i + 1 < text.size(); ++i) {
        if (!u"+-*/"_s.contains(text[i]))
            continue;
        result = Combine(result, operation, TextFunctions::Val(text.mid(begin, i - begin)));
        operation = text[i];
        begin = i + 1;
    }
    result = Combine(result, operation, TextFunctions::Val(text.mid(begin)));
    if (!std::isfinite(result))
        throw RunTimeError(ErrorNumber::Overflow, u"EvalEquation"_s, u"The result is too large."_s);
    return result;
}

} // namespace

namespace GlobalModule {

QString ExpandEngineMacros(const QString &rules, const MacroContext &context, bool *allFound)
{
    bool found = false;
    const QString filled = Variables(context).Replace(rules, found);
    if (allFound)
        *allFound = found;

    QStringList lines;
    for (const QString &line : RuleLines::All(filled))
        lines.append(EvaluateFxFunctions(line));
    const QString result = lines.join(RuleLines::LineEnd);
    return result.isEmpty() ? filled : result;
}

QString FillPatternMacros(const QString &rule, const MacroContext &context, bool *allFound)
{
    const QString marker = u"{FILLPATTERNMACROS}"_s;
    if (!rule.startsWith(marker, Qt::CaseInsensitive))
        return {};
    return ExpandEngineMacros(rule, context, allFound).mid(marker.size()).replace(u' ', u'+');
}

double EvalEquation(const QString &equation)
{
    // A group reaches from the first bracket that is closed at all to the last closing one.
    QList<std::pair<QStringView, QStringView>> around;
    QStringView inner = equation;
    for (qsizetype open = inner.indexOf(u'('); open >= 0; open = inner.indexOf(u'(')) {
        const qsizetype close = inner.lastIndexOf(u')');
        if (close < open)
            break;
        around.append({inner.left(open), inner.mid(close + 1)});
        inner = inner.mid(open + 1, close - open - 1);
    }

    double result = EvaluateFlat(inner);
    while (!around.isEmpty()) {
        const auto [before, after] = around.takeLast();
        result = EvaluateFlat(QString(before % QString::number(result, 'g', 15) % after));
    }
    return result;
}

bool IsTrue(const QString &expression)
{
    const qsizetype open = expression.indexOf(u'{');
    const qsizetype close = open < 0 ? -1 : expression.indexOf(u'}', open);
    if (close < 0)
        return false;
    const QString left = TextFunctions::Trim(expression.left(open));
    const QString operation = TextFunctions::Trim(expression.mid(open + 1, close - open - 1));
    const QString right = TextFunctions::Trim(expression.mid(close + 1));
    if (left.isEmpty() || right.isEmpty())
        return false;
    if (operation == "="_L1)
        return TextFunctions::SameText(left, right);
    if (operation == ">"_L1)
        return TextFunctions::Val(left) > TextFunctions::Val(right);
    return operation == "<"_L1 && TextFunctions::Val(left) < TextFunctions::Val(right);
}

} // namespace GlobalModule
