#pragma once

#include <QWidget>

#include <optional>

class Profile;
class QCheckBox;
class QLineEdit;

/// The one option of the link tool: to whom it mails its report.
class LinkToolOptions : public QWidget {
    Q_OBJECT
public:
    LinkToolOptions();

    /// Of the token EMAIL; nothing while the option is off.
    std::optional<QString> Arguments() const;

    void Load(const Profile &store, const QString &section);
    void Save(Profile &store, const QString &section) const;
    bool ValidateTethermarkOptions();

signals:
    /// Not by loading
    void Changed();

private:
    QCheckBox *chkEmailBrokenLinks;
    QLineEdit *txtEmailBrokenLinks;
    QLineEdit *txtSmtpServer;
};
