/*
 * Creates the library's public objects from a class name or an identifier, so that a host program
 * needs just this one function. A class becomes available by a row in the table. The objects have
 * no parent, so the caller has to delete them.
 */
#include "reportstore/lldbmanager.h"

#include <QUuid>

namespace {
struct PublicClass {
    const QMetaObject *Class;
    QObject *(*Create)();
    const char *Identifier;
};

// T needs a default constructor and QObject as a base. The lambda captures nothing and so converts
// to a plain function pointer.
template <class T> PublicClass Public(const char *identifier)
{
    return {&T::staticMetaObject, []() -> QObject * { return new T; }, identifier};
}
} // namespace

QObject *lldbmanager_CreateObject(const char *nameOrIdentifier)
{
    static const PublicClass classes[] = {
        Public<Error>("{4A123B08-A86B-4189-B1E7-B970E1E4BE29}"),
        Public<EDDataUpdater>("{5FC9AB11-FC3D-4E82-A19F-EA17B73AA456}"),
        Public<Meta>("{2885EE79-8F57-4BAD-8421-129123C8909B}"),
        Public<Meta_Table>("{DBCD608D-8478-4DF4-97DC-F3E2C213F099}"),
        Public<Meta_Column>("{D1827642-5464-4383-862B-2E62F52B5D24}"),
        Public<DataUpdater>("{546C17CB-9F75-45FA-9415-3B5BAF2A0E2A}"),
        Public<Meta_Row>("{D02261F4-895B-4F66-B606-17C8353466CA}"),
        Public<LLAppTimer>("{91030FE7-6D1D-4491-BE28-2B7A73F8CBDC}"),
        Public<LLExporter>("{0173A0CC-F602-4EA8-AFAC-4BB653240831}"),
        Public<EDMeta_Column>("{6516163E-929B-4BC2-BE8A-7229C6C48AA3}"),
        Public<EDMeta>("{E8B9FB5B-D343-41C4-93A5-38E6BCA20538}"),
        Public<UserCheck>("{E5383739-2619-4065-873F-10C30FE5A56F}"),
        Public<LinkTables>("{855B8B09-761D-42F0-A24C-2FE78F7BB3B1}"),
    };
    for (const PublicClass &known : classes) {
        // Names match without regard to case, and identifiers by value, not spelling. A text that
        // is no identifier becomes the null QUuid, which equals none in the table.
        if (qstricmp(nameOrIdentifier, known.Class->className()) == 0
            || QUuid(nameOrIdentifier) == QUuid(known.Identifier))
            return known.Create();
    }
    return nullptr;
}
