#pragma once

#include <QString>

#include <exception>

/// The one exception of the suite. Whoever cannot do its work throws it; it is
/// caught where an event came in, never between.
class RunTimeError : public std::exception {
public:
    RunTimeError(int number, const QString &source, const QString &description);

    const char *what() const noexcept override { return m_what.constData(); }

    int Number;
    QString Source;
    QString Description;

private:
    QByteArray m_what;
};

/// Error numbers that callers tell apart.
namespace ErrorNumber {
inline constexpr int InvalidCall = 5; ///< also: no such key
inline constexpr int Overflow = 6;
inline constexpr int OutOfRange = 9;
inline constexpr int DivisionByZero = 11;
inline constexpr int TypeMismatch = 13;
inline constexpr int BadFileNumber = 52;
inline constexpr int FileNotFound = 53;
inline constexpr int DeviceError = 57;
inline constexpr int DiskFull = 61;
inline constexpr int PastEndOfFile = 62;
inline constexpr int PermissionDenied = 70;
inline constexpr int PathFileAccess = 75;
inline constexpr int PathNotFound = 76;
inline constexpr int ObjectNotSet = 91;
inline constexpr int DuplicateKey = 457;

/// The number of a class's own error.
constexpr int OfClass(int number)
{
    return static_cast<int>(0x80040000u + static_cast<unsigned>(number));
}
} // namespace ErrorNumber
