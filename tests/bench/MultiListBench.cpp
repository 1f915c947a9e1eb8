#include "controls/MultiList.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QRandomGenerator>
#include <QScrollBar>

#include <cstdio>

using namespace Qt::StringLiterals;

namespace {
constexpr int RowCount = 10000;
constexpr int Frames = 200;

void Print(const char *what, double milliseconds)
{
    std::printf("%s: %.2f ms\n", what, milliseconds);
}
}

int main(int argc, char **argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(argc, argv);

    MultiList list;
    list.SetShowHeader(true);
    list.SetCheckBoxes(true);
    for (const QString &caption : {u"Page"_s, u"Engine"_s, u"Last Submitted"_s})
        list.AddColumn(caption, MultiList::HeadTruncation);
    list.resize(1200, 900);
    list.show();

    QRandomGenerator random(1);
    QElapsedTimer timer;
    timer.start();
    for (int i = 0; i < RowCount; ++i)
        list.AddItem(false, 0, {u"www.example.com/page%1.htm"_s.arg(random.generate()), u"Engine"_s, u"Never"_s});
    QApplication::processEvents();
    Print("MultiList, 10,000 rows sorted in", double(timer.nsecsElapsed()) / 1e6);

    QPixmap frame(list.size());
    timer.start();
    for (int i = 0; i < Frames; ++i) {
        list.verticalScrollBar()->setValue(i * 40);
        list.render(&frame);
    }
    Print("MultiList, a whole frame while scrolling", double(timer.nsecsElapsed()) / 1e6 / Frames);
}
