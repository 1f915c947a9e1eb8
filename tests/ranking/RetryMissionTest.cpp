#include "ranking/windows/frmRetryMission.h"
#include "support/Controls.h"
#include "support/TestHome.h"

#include <QLabel>

using namespace Qt::StringLiterals;

class RetryMissionTest : public QObject {
    Q_OBJECT
private slots:
    void AnswersItselfInTime()
    {
        frmRetryMission dialog;
        auto *timer = dialog.findChild<QTimer *>(u"tmrTimeout"_s);
        auto *time = Find<QLabel>(dialog, u"lblTimeRemaining"_s);
        QCOMPARE(timer->interval(), 1000);
        timer->setInterval(1);
        QStringList shown;
        connect(timer, &QTimer::timeout, this, [&] { shown.append(time->text()); });
        QVERIFY(dialog.PromptRetry());
        QCOMPARE(shown.size(), 20);
        QVERIFY(shown.first().contains(u"19 seconds"_s));
        QVERIFY(shown.last().contains(u"one second"_s));
    }

    void EnterPressesTheButtonInUse()
    {
        for (const QString &button : {u"cmdYes"_s, u"cmdNo"_s}) {
            frmRetryMission dialog;
            QTimer::singleShot(0, &dialog, [&] { QTest::keyClick(Find(dialog, button), Qt::Key_Return); });
            QCOMPARE(dialog.PromptRetry(), button == u"cmdYes"_s);
        }
    }

private:
    const TestHome m_home;
};

WINDOW_TEST_MAIN(RetryMissionTest)

#include "RetryMissionTest.moc"
