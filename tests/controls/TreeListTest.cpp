#include "controls/TreeList.h"

#include <QAccessible>
#include <QSignalSpy>
#include <QTest>

using namespace Qt::StringLiterals;

class TreeListTest : public QObject {
    Q_OBJECT

private:
    std::unique_ptr<TreeList> m_tree;

    QStringList Rows() const
    {
        QStringList rows;
        for (int row = 0; row < m_tree->model()->rowCount(); ++row)
            rows += m_tree->model()->index(row, 0).data().toString();
        return rows;
    }
    /// A root with two children, between two roots without any.
    void Fill()
    {
        m_tree->AddItem({.Description = u"b"_s, .ItemKey = u"b"_s, .CheckboxItem = true});
        m_tree->AddItem({.Description = u"b2"_s, .ParentKey = u"b"_s});
        m_tree->AddItem({.Description = u"b1"_s, .ParentKey = u"b"_s, .CheckboxItem = true});
        m_tree->AddItem({.Description = u"c"_s, .CheckboxItem = true});
        m_tree->AddItem({.Description = u"a"_s, .CheckboxItem = true});
    }
    void Press(int row, int x, bool twice = false)
    {
        const int height = m_tree->visualRect(m_tree->model()->index(row, 0)).height();
        const QPoint place(x, (row + 1) * height - 1); // the lowest line of the row
        QTest::mouseClick(m_tree->viewport(), Qt::LeftButton, {}, place);
        if (twice)
            QTest::mouseDClick(m_tree->viewport(), Qt::LeftButton, {}, place);
    }

private slots:
    void init()
    {
        m_tree = std::make_unique<TreeList>();
        m_tree->resize(200, 200);
        m_tree->show();
        QVERIFY(QTest::qWaitForWindowExposed(m_tree.get()));
    }

    void Branches()
    {
        Fill();
        QCOMPARE(Rows(), QStringList({u"a"_s, u"b"_s, u"c"_s}));
        QCOMPARE(m_tree->ListExpansionState(), TreeListItems::AllCollapsed);
        QSignalSpy changed(m_tree.get(), &TreeList::ItemExpansionChanged);
        m_tree->ExpandAll();
        QCOMPARE(Rows(), QStringList({u"a"_s, u"b"_s, u"b1"_s, u"b2"_s, u"c"_s}));
        QCOMPARE(changed.count(), 0);

        m_tree->SetCurrentIndex(m_tree->FindItem(u"b1"_s));
        QCOMPARE(m_tree->Text(), u"b"_s);
        QCOMPARE(m_tree->ChildEngineName(), u"b1"_s);
        Press(1, 8); // closes the branch and takes its current child's place
        QCOMPARE(Rows(), QStringList({u"a"_s, u"b"_s, u"c"_s}));
        QCOMPARE(m_tree->CurrentIndex(), m_tree->FindItem(u"b"_s));
        QCOMPARE(changed.count(), 1);
    }

    void WishedPositionKeepsTheCurrentRowNumber()
    {
        Fill();
        m_tree->SetCurrentIndex(m_tree->FindItem(u"a"_s));
        m_tree->AddItem({.Description = u"z"_s, .Position = 0});
        QCOMPARE(Rows().first(), u"z"_s);
        QCOMPARE(m_tree->Text(), u"z"_s);
        m_tree->SetEnableRedraw(true);
        const QAccessibleInterface *row = QAccessible::queryAccessibleInterface(m_tree.get())->focusChild();
        QCOMPARE(row->text(QAccessible::Name), u"z"_s);
    }

    void Ticks_data()
    {
        QTest::addColumn<bool>("unified");
        QTest::addColumn<QString>("ticked");
        QTest::newRow("parent for child") << true << u"b"_s;
        QTest::newRow("each its own") << false << u"b1"_s;
    }
    void Ticks()
    {
        QFETCH(bool, unified);
        QFETCH(QString, ticked);
        Fill();
        m_tree->SetParentChildrenUnifiedSelection(unified);
        m_tree->ExpandAll();
        m_tree->SetCurrentIndex(m_tree->FindItem(u"b1"_s));
        QSignalSpy checked(m_tree.get(), &TreeList::Checked);
        const int item = m_tree->FindItem(ticked);
        for (const bool on : {true, false}) { // both ways are told, or hosts keep a stale tick
            QTest::keyClick(m_tree.get(), Qt::Key_Space);
            QCOMPARE(m_tree->Selected(item), on);
            QCOMPARE(checked.takeFirst(), QVariantList{item});
        }
        Press(2, 100, true);
        QVERIFY(m_tree->Selected(item));
    }

    void BoxUnderThePointerIsTicked()
    {
        Fill();
        m_tree->ExpandAll();
        QSignalSpy clicked(m_tree.get(), &TreeList::Click);
        Press(1, 26);
        Press(2, 40);
        QVERIFY(m_tree->Selected(m_tree->FindItem(u"b"_s)));
        QVERIFY(m_tree->Selected(m_tree->FindItem(u"b1"_s)));
        QCOMPARE(clicked.count(), 2);
    }

    void HandlersMayRefillTheTree()
    {
        Fill();
        QSignalSpy checked(m_tree.get(), &TreeList::Checked);
        connect(m_tree.get(), &TreeList::Click, this, [this] { m_tree->Clear(); });
        Press(2, 26);
        QCOMPARE(m_tree->Count(), 0);
        QCOMPARE(checked.count(), 0);
    }

    void Keys()
    {
        Fill();
        m_tree->setFocus();
        QCOMPARE(m_tree->CurrentIndex(), -1);
        QTest::keyClick(m_tree.get(), Qt::Key_Up);
        QCOMPARE(m_tree->Text(), u"a"_s);
        QTest::keyClick(m_tree.get(), Qt::Key_Right);
        QTest::keyClick(m_tree.get(), Qt::Key_Plus, Qt::KeypadModifier);
        QCOMPARE(Rows().size(), 5);
        QTest::keyClick(m_tree.get(), Qt::Key_Minus, Qt::KeypadModifier);
        QCOMPARE(Rows().size(), 3);
        QTest::keyClick(m_tree.get(), Qt::Key_End);
        QCOMPARE(m_tree->Text(), u"c"_s);
    }
};

QTEST_MAIN(TreeListTest)
#include "TreeListTest.moc"
