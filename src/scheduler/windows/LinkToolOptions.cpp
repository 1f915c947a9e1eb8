#include "scheduler/windows/LinkToolOptions.h"

#include "controls/Boxes.h"
#include "controls/Layouts.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/Profile.h"
#include "scheduler/windows/InvalidField.h"

#include <QCheckBox>
#include <QLabel>
#include <QLineEdit>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {
const QString OnKey = u"EmailBrokenLinks"_s;
const QString AddressKey = u"EmailBrokenLinksAddress"_s;
const QString ServerKey = u"EmailBrokenLinksSmtp"_s;
} // namespace

LinkToolOptions::LinkToolOptions()
    : chkEmailBrokenLinks(
        Named(new QCheckBox(u"E-mail broken link report to:"_s), u"chkEmailBrokenLinks"_s, 22457))
    , txtEmailBrokenLinks(Named(new QLineEdit, u"txtEmailBrokenLinks"_s))
    , txtSmtpServer(Named(new QLineEdit, u"txtSmtpServer"_s))
{
    QLabel *lblSmtpServer = Named(LabelAbove(txtSmtpServer, u"SMTP server:"_s), u"lblSmtpServer"_s, 22458);
    QVBoxLayout *page = PageLayout(this);
    QVBoxLayout *group =
        AddGroup(page, u"fraTethermarkOptions"_s, GetLocalizedText(22454, u"Tether Mark Options"_s));
    const QList<QWidget *> details{txtEmailBrokenLinks, lblSmtpServer, txtSmtpServer};
    group->addWidget(chkEmailBrokenLinks);
    for (QWidget *control : details)
        group->addWidget(control);
    page->addStretch();

    EnableWith(chkEmailBrokenLinks, details);
    connect(chkEmailBrokenLinks, &QCheckBox::clicked, this, &LinkToolOptions::Changed);
    for (QLineEdit *box : {txtEmailBrokenLinks, txtSmtpServer})
        connect(box, &QLineEdit::textEdited, this, &LinkToolOptions::Changed);
}

std::optional<QString> LinkToolOptions::Arguments() const
{
    if (!chkEmailBrokenLinks->isChecked())
        return std::nullopt;
    return txtEmailBrokenLinks->text() + u',' + txtSmtpServer->text();
}

void LinkToolOptions::Load(const Profile &store, const QString &section)
{
    chkEmailBrokenLinks->setChecked(CommonProcs::TextToBoolean(store.Get(section, OnKey)));
    txtEmailBrokenLinks->setText(store.Get(section, AddressKey));
    txtSmtpServer->setText(store.Get(section, ServerKey, CommonProcs::GetDefaultSmtpServer()));
}

void LinkToolOptions::Save(Profile &store, const QString &section) const
{
    store.Set(section, OnKey, QString::number(chkEmailBrokenLinks->isChecked()));
    store.Set(section, AddressKey, txtEmailBrokenLinks->text());
    store.Set(section, ServerKey, txtSmtpServer->text());
}

bool LinkToolOptions::ValidateTethermarkOptions()
{
    const QString address = txtEmailBrokenLinks->text();
    const qsizetype at = address.indexOf(u'@');
    return !chkEmailBrokenLinks->isChecked() || (at > 0 && at < address.size() - 1)
        || ReportInvalidField(
            txtEmailBrokenLinks,
            GetLocalizedText(10939,
                             u"The email address entered does not appear to be valid. Please enter "
                             "a valid email address or uncheck the email option"_s));
}
