#include "ranking/windows/frmRetryMission.h"

#include "controls/Layouts.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/ConnectHandler.h"
#include "platform/windows/CommonProcs.h"

#include <QLabel>
#include <QPushButton>
#include <QTimer>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

frmRetryMission::frmRetryMission(QWidget *owner)
    : QDialog(owner, Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowCloseButtonHint)
    , lblTimeRemaining(Named(new QLabel, u"lblTimeRemaining"_s))
    , cmdYes(Named(new QPushButton(u"&Yes"_s), u"cmdYes"_s, 26002))
    , cmdNo(Named(new QPushButton(u"&No"_s), u"cmdNo"_s, 26001))
    , tmrTimeout(Named(new QTimer(this), u"tmrTimeout"_s))
{
    Named(this, u"frmRetryMission"_s, 26000);
    setWindowTitle(u"Retry Mission"_s);
    QFont bold = lblTimeRemaining->font();
    bold.setBold(true);
    lblTimeRemaining->setFont(bold);

    auto *layout = new QVBoxLayout(this);
    layout->setSizeConstraint(QLayout::SetFixedSize);
    layout->addWidget(
        Named(Paragraph(u"The connection to the host server has been lost. Would you like to retry this "
                        "mission?"_s),
              u"Label1"_s, 26005));
    layout->addWidget(lblTimeRemaining);
    layout->addSpacing(layout->spacing());
    layout->addLayout(ButtonRow({}, {cmdYes, cmdNo}));
    cmdYes->setDefault(true);
    Localisation::ApplyFormFonts(this);

    connect(cmdYes, &QPushButton::clicked, this, &QDialog::accept);
    connect(cmdNo, &QPushButton::clicked, this, &QDialog::reject);
    ConnectHandler(tmrTimeout, &QTimer::timeout, this, &frmRetryMission::tmrTimeout_Timer);
    tmrTimeout->setInterval(1000);
}

bool frmRetryMission::PromptRetry()
{
    tmrTimeout_Timer();
    lblTimeRemaining->setMinimumWidth(lblTimeRemaining->sizeHint().width()); // shorter texts follow
    tmrTimeout->start();
    if (parentWidget())
        CommonProcs::PositionForm(this, parentWidget());
    return exec() == Accepted;
}

void frmRetryMission::tmrTimeout_Timer()
{
    if (m_secondsLeft <= 0) {
        tmrTimeout->stop();
        accept();
        return;
    }
    lblTimeRemaining->setText(
        m_secondsLeft == 1
            ? GetLocalizedText(3400, u"This mission will automatically restart in one second."_s)
            : GetLocalizedText(3401, u"This mission will automatically restart in %1 seconds."_s,
                               {{u"%1"_s, QString::number(m_secondsLeft)}}));
    --m_secondsLeft;
}
