#include "platform/RunTimeError.h"

RunTimeError::RunTimeError(int number, const QString &source, const QString &description)
    : Number(number)
    , Source(source)
    , Description(description)
    , m_what(description.toUtf8())
{
}
