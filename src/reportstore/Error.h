#pragma once

#include <QObject>
#include <QString>

#include <optional>

/// The outcome of a call to the report data store, and a line of its status log.
class Q_DECL_EXPORT Error : public QObject {
    Q_OBJECT
    Q_PROPERTY(int errNum MEMBER errNum)
    Q_PROPERTY(QString errDesc READ errDesc WRITE setErrDesc)
    Q_PROPERTY(QString callingFunction MEMBER callingFunction)
    Q_PROPERTY(QString callingApplication MEMBER callingApplication)
    Q_PROPERTY(QString datastoreloc MEMBER datastoreloc)
public:
    enum Level { Failure = 0, Completed = 1, Detail = 2 };
    using QObject::QObject;

    int errNum = 0; ///< 0: success
    QString callingFunction;
    QString callingApplication; ///< the caller's to set
    QString datastoreloc;

    /// Without a text of its own, the standard message of the number.
    QString errDesc() const;
    void setErrDesc(const QString &text) { m_description = text; }

    Q_INVOKABLE void buildError(int number, const QString &description);
    /// Writes the record to the status log, if the settings ask for entries of this level.
    Q_INVOKABLE void LogError(int level);
    Q_INVOKABLE void clearErr();

private:
    QString m_description;
    std::optional<int> m_logLevel;
};
