#include "bench/Bench.h"
#include "controls/MultiList.h"

#include <QApplication>
#include <QRandomGenerator>
#include <QScrollBar>
#include <QTreeWidget>

using namespace Qt::StringLiterals;

namespace {
constexpr int Rows = 10000;
constexpr int Frames = 50;

QStringList RandomRow(QRandomGenerator &random)
{
    return {u"www.example.com/page%1.htm"_s.arg(random.generate()), u"Engine"_s, u"Never"_s};
}

void Fill(MultiList &list)
{
    QRandomGenerator random(1);
    list.Clear();
    for (int i = 0; i < Rows; ++i)
        list.AddItem(false, 0, RandomRow(random));
    QApplication::processEvents();
}

void Fill(QTreeWidget &list)
{
    QRandomGenerator random(1);
    list.clear();
    for (int i = 0; i < Rows; ++i)
        list.addTopLevelItem(new QTreeWidgetItem(RandomRow(random)));
    QApplication::processEvents();
}

void Scroll(QTreeView &list)
{
    QPixmap frame(list.size());
    for (int i = 0; i < Frames; ++i) {
        list.verticalScrollBar()->setValue(i * Rows / Frames);
        list.render(&frame);
    }
}
} // namespace

/// The reference is Qt's own list, which sorts by stored texts.
int main(int argc, char *argv[])
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(argc, argv);

    const QStringList captions{u"Page"_s, u"Engine"_s, u"Last Submitted"_s};
    MultiList ours;
    ours.SetShowHeader(true);
    for (const QString &caption : captions)
        ours.AddColumn(caption);
    QTreeWidget reference;
    reference.setHeaderLabels(captions);
    reference.setSortingEnabled(true);
    reference.setUniformRowHeights(true);
    for (QTreeView *list : {static_cast<QTreeView *>(&ours), static_cast<QTreeView *>(&reference)}) {
        list->resize(1200, 900);
        list->show();
    }

    Bench::Compare(
        "MultiList: 10,000 rows in order", [&] { Fill(ours); }, [&] { Fill(reference); });
    Bench::Compare(
        "MultiList: 50 frames of scrolling", [&] { Scroll(ours); }, [&] { Scroll(reference); });
}
