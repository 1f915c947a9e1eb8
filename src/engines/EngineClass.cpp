#include "engines/EngineClass.h"

#include "core/GlobalModule.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"

#include <limits>

using namespace Qt::StringLiterals;

namespace {

qint32 NextJobNumber()
{
    static qint32 counter = 0;
    counter = counter == std::numeric_limits<qint32>::max() ? 0 : counter + 1;
    return counter;
}

} // namespace

EngineClass::EngineClass()
    : m_id(NextJobNumber())
{
}

QString EngineClass::PackName() const
{
    if (m_packName.isEmpty())
        m_packName = CommonProcs::MakeSafeName(m_engineName);
    return m_packName;
}

QString EngineClass::IDString() const
{
    return GlobalModule::CreateEngineIDString(m_id);
}

QString EngineClass::Description() const
{
    QStringList searched{m_keyword, m_url};
    searched.removeAll(QString());
    return searched.isEmpty() ? m_engineName : m_engineName + " ("_L1 + searched.join(", "_L1) + u')';
}

QString EngineClass::AcceptLanguage() const
{
    static const QHash<QString, QString> languages{
        {u"AUSTRALIA"_s, u"en-AU"_s}, {u"CANADA"_s, u"en-CA"_s},
        {u"CHINA"_s, u"zh"_s},        {u"DENMARK"_s, u"da"_s},
        {u"FRANCE"_s, u"fr"_s},       {u"GERMANY"_s, u"de"_s},
        {u"ITALY"_s, u"it"_s},        {u"JAPAN"_s, u"ja"_s},
        {u"NETHERLANDS"_s, u"nl"_s},  {u"NEW ZEALAND"_s, u"en-NZ"_s},
        {u"NORWAY"_s, u"no"_s},       {u"RUSSIA"_s, u"ru"_s},
        {u"SWEDEN"_s, u"sv"_s},       {u"SPAIN/LATIN AMERICA"_s, u"es"_s},
    };
    return m_acceptLanguage.isEmpty() ? languages.value(CommonModule::UpperCaseText(Region), u"en"_s)
                                      : m_acceptLanguage;
}
