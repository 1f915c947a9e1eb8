#pragma once

#include <QStringList>

#include <optional>

struct EmailSettings;

/// Why a mission cannot upload or mail its reports, worded for whoever will read it: the user,
/// or the run log of an unattended run.
struct DeliveryProblem {
    static std::optional<DeliveryProblem> OfUpload(const QString &uploadMission);
    /// The text ends by leading to the e-mail settings; for a user that is a question.
    static std::optional<DeliveryProblem> OfEmail(const EmailSettings &settings);

    /// Of the recipients, BCC too. They do not hold an unattended run up, which mails the others.
    static QStringList WrongAddresses(const EmailSettings &settings);

    enum class Field { None, UploadMission, Recipients };

    QString Text;
    QString Title;
    Field AtFault = Field::None;
    QString Address{}; ///< the recipient that is malformed
};

/// One address a line, without blanks around it.
QString TidyRecipients(const QString &text);
