/*
 * Chooses and clears the record that a beginning call reports in.
 */
#include "reportstore/ErrorOwner.h"

#include "reportstore/Failures.h"

Error &ErrorOwner::BindError(QObject *record)
{
    m_bound = record ? &Failures::RecordOf(record) : nullptr;
    Error()->clearErr();
    return *Error();
}
