#include "core/GlobalModule.h"
#include "engines/CSubmitterLogInCfg.h"
#include "engines/EngineClass.h"
#include "engines/EngineMacros.h"
#include "engines/PageForms.h"
#include "support/TestHome.h"

#include <QTest>

using namespace Qt::StringLiterals;

/// Requests made from the forms of pages.
class FormsTest : public QObject {
    Q_OBJECT

private slots:
    void SearchForms_data();
    void SearchForms();
    void ManyOpenForms();
    void SubmissionForm();
    void LogInForm();
    void Attributes_data();
    void Attributes();
    void RelativeAddresses();

private:
    TestHome m_home;
};

void FormsTest::SearchForms_data()
{
    QTest::addColumn<QString>("page");
    QTest::addColumn<QString>("marker");
    QTest::addColumn<QString>("expected");
    QTest::newRow("fields")
        << u"<form\r\naction=/s><input type=text name=q><INPUT TYPE='hidden' name=hl value=en >"
           "<input type=submit name=go value=Go></form>"_s
        << u""_s << u"https://a.test:81/s?q=^SearchTerm^&hl=en"_s;
    QTest::newRow("values are encoded, names do not decide")
        << u"<form action='/s?a=1&amp;b=2'><input type=hidden name='submit' value='R&amp;D image'>"
           "<input name=q></form>"_s
        << u""_s << u"https://a.test:81/s?a=1&b=2&submit=R%26D+image&q=^SearchTerm^"_s;
    QTest::newRow("choices")
        << u"<form action=/s><select name=l><option value=de selected><option value=en></select>"
           "<input type=radio name=r value=1 ><input type=radio name=r value=2 checked >"
           "<input type=checkbox name=c value=yes ><input type=checkbox name=d value=on ></form>"_s
        << u""_s << u"https://a.test:81/s?l=de&r=2&c=yes"_s;
    QTest::newRow("first with a target")
        << u"<form><input name=a></form><form action=https://b.test><input name=b></form>"_s << u""_s
        << u"https://b.test/?b=^SearchTerm^"_s;
    QTest::newRow("by marker") << u"<form action=/a><input name=a></form><form name=Big action=/b></form>"_s
                               << u"name=big"_s << u"https://a.test:81/b"_s;
    QTest::newRow("none") << u"<form action=/a></form>"_s << u"other"_s << u""_s;
}

void FormsTest::SearchForms()
{
    QFETCH(QString, page);
    QFETCH(QString, marker);
    QTEST(MissionModule::ParseSearchPattern(page, u"https://a.test:81/"_s, marker).Address, "expected");
}

void FormsTest::ManyOpenForms()
{
    // Looking through all that follows each of them would take an hour.
    const QString page = u"<form>"_s.repeated(1000000) + u"end"_s;
    QVERIFY(MissionModule::ParseSearchPattern(page, {}, {}).Address.isEmpty());
    QVERIFY(MissionModule::ParseSearchPattern(page, {}, u"end"_s).Address.isEmpty());
}

void FormsTest::SubmissionForm()
{
    GlobalModule::SubmitterEngineStore.SetValue(u"SubmitterPatternMap"_s,
                                                u"{@PageURL},url,site\r\n{@Email},mail"_s);
    EngineClass job;
    job.SetEngineName(u"Site"_s);
    job.SearchURL = u"http://b.test/add/form.html?back=/x/"_s;
    const QString page(u"<form method=post action=send><input name=URL value='http://' >"
                       "<textarea name=mail></textarea><input type=hidden name=k value='a b' >"
                       "<input type=reset name=z><input type=submit name=go value=Add ></form>"_s);
    QCOMPARE(MissionModule::ParseSubmitterPattern(page, job, {}),
             u"http://b.test/add/send?URL={@PageURL}&mail={@Email}&k=a+b&go=Add"_s);
    QVERIFY(MissionModule::ParseRequestMethod(page, job, {}, GlobalModule::SubmissionSearchType));
}

void FormsTest::LogInForm()
{
    EngineClass job;
    job.SetEngineName(u"Site"_s);
    job.SearchURL = u"http://b.test/"_s;
    job.SubmitterLoginCfg = std::make_shared<CSubmitterLogInCfg>();
    job.SubmitterLoginCfg->ParsePatternMap = u"{@UserName},user\r\n{@Password},pass"_s;
    const QString page(
        u"<!-- <form action=/old><input name=user></form> -->"
        "<script>'<form action=/js></form>'</script>"
        "<form action=/in method=Post><input name=user><input type=password name=pass></form>"_s);
    QString method;
    QCOMPARE(MissionModule::ParseSubmitterLoginPattern(page, job, {}, method),
             u"http://b.test/in?user={@UserName}&pass={@Password}"_s);
    QCOMPARE(method, u"Post"_s);
}

void FormsTest::Attributes_data()
{
    QTest::addColumn<QString>("expected");
    QTest::newRow("name=q>") << u"q"_s;
    QTest::newRow("class=\"username\" value='name=x' Name = \"q r\" >") << u"q r"_s;
    QTest::newRow("checked name='it is \"so\"'>") << u"it is \"so\""_s;
    QTest::newRow("id=name>") << u""_s;
    QTest::newRow("name=/>") << u""_s;
    QTest::newRow("name=\"open") << u""_s;
}

void FormsTest::Attributes()
{
    QTEST(MissionModule::ParseAttribute(QString::fromLatin1(QTest::currentDataTag()), u"NAME"_s), "expected");
}

void FormsTest::RelativeAddresses()
{
    EngineClass job;
    job.SearchURL = u"https://b.test:81/a/b?c=/d/"_s;
    QCOMPARE(MissionModule::BuildRelativeURL(job, u"e?f"_s), u"https://b.test:81/a/e?f"_s);
    QCOMPARE(MissionModule::BuildRelativeURL(job, u"/e"_s), u"https://b.test:81/e"_s);
    QCOMPARE(MissionModule::GetPostUrl(u"http://b.test/a?b=%40"_s), u"http://b.test/a"_s);
    QCOMPARE(MissionModule::GetPostData(u"http://b.test/a?b=%40"_s), u"b=@"_s);
}

QTEST_GUILESS_MAIN(FormsTest)
#include "FormsTest.moc"
