#include "download/HttpErrorText.h"

#include "platform/CommonModule.h"

#include <algorithm>

using namespace Qt::StringLiterals;

QString HttpErrorText(int number, const QString &text)
{
    struct Row {
        int Number;
        int TextNumber;
        QString Text;
    };
    static const Row rows[]{
        {0, 3702, u"No error"_s},
        {13, 3703, u"Type mismatch"_s},
        {380, 3704, u"Invalid Property Value"_s},
        {10004, 3705, u"System level interrupt interrupted socket operation"_s},
        {10009, 3706, u"Generic error for invalid format, bad format"_s},
        {10013, 3707, u"Generic error for access violation"_s},
        {10014, 3708, u"Generic error for fault"_s},
        {10022, 3709, u"Generic error for invalid format, entry, etc"_s},
        {10024, 3710, u"Generic error for file error"_s},
        {10025, 3711,
         u"The IP address provided is not valid or the host specified by the IP does not exist"_s},
        {10038, 3712, u"Invalid socket or not connected to remote"_s},
        {10048, 3713, u"The specified address is already in use"_s},
        {10049, 3714, u"The specified address is not available"_s},
        {10050, 3715, u"The connected network is not available"_s},
        {10051, 3716, u"The connected network is not reachable"_s},
        {10052, 3717, u"The connected network connection has been reset"_s},
        {10053, 3718, u"The current connection has been aborted by the network or intermediate services"_s},
        {10054, 3719, u"The current socket connection has been reset"_s},
        {10057, 3720, u"The current socket has not been connected"_s},
        {10058, 3721, u"The connection has been shut down"_s},
        {10060, 3722, u"The current connection has timed out"_s},
        {10061, 3723, u"The requested connection has been refused by the remote host"_s},
        {10063, 3724, u"Specified host name is too long"_s},
        {10064, 3725, u"Remote host is currently unavailable"_s},
        {10065, 3726, u"Remote host is currently unreachable"_s},
        {10091, 3727, u"Remote system is not ready"_s},
        {10092, 3728, u"Current socket version not supported by application"_s},
        {10093, 3729, u"Socket API is not initialized"_s},
        {10101, 3730, u"Socket has been disconnected"_s},
        {11001, 3731, u"Host not found"_s},
        {20000, 3732, u"Cannot switch stacks in this time"_s},
        {20001, 3733, u"Item not found in Headers collection"_s},
        {20002, 8715, u"File not found"_s},
        {20003, 3734, u"File read error"_s},
        {20004, 3735, u"String larger than 32K limitation. Out of memory"_s},
        {20005, 3736, u"Could not create file"_s},
        {20006, 3737, u"Could not write to file"_s},
        {20007, 3738, u"Unsupported gateway type"_s},
        {20008, 3739, u"Server response invalid"_s},
        {20009, 3740, u"Cannot change host information at this time"_s},
        {20010, 3741, u"Operation invalid in this state"_s},
        {21000, 3745, u"Remote host closed connection prematurely"_s},
        {30000, 3746, u"Failed to initialize security package"_s},
        {30001, 3747, u"Failed on certificate checking"_s},
        {30004, 3750, u"You must supply certificate name"_s},
        {30005, 3751, u"Cannot use supplied certificate"_s},
        {30007, 3753, u"Certificate not found"_s},
        {30008, 3754, u"Certificate store not found"_s},
        {30009, 3755, u"Bad certificate credentials"_s},
        {30010, 3756, u"The credentials supplied to the package were not recognized"_s},
        {30011, 3757, u"No credentials are available in the security package"_s},
        {30012, 3758, u"The caller of the function does not have the necessary credentials"_s},
        {30013, 3759, u"Not enough memory is available to complete the request"_s},
        {30014, 3760, u"The Local Security Authority (LSA) cannot be contacted"_s},
        {30015, 3761, u"The requested security package does not exist"_s},
    };
    const auto row = std::ranges::find(rows, number, &Row::Number);
    return row == std::end(rows) ? text : CommonModule::GetLocalizedText(row->TextNumber, row->Text);
}

QString RefusalText(int status, const QString &otherwise)
{
    return status >= 400 ? u"Refused with HTTP status %1"_s.arg(status) : otherwise;
}
