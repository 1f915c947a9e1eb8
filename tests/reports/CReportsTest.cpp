#include <QTest>
class CReportsTest : public QObject {
    Q_OBJECT
};
QTEST_GUILESS_MAIN(CReportsTest)
#include "CReportsTest.moc"
