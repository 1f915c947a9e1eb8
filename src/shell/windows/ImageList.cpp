#include "shell/windows/ImageList.h"

#include <QApplication>
#include <QIconEngine>
#include <QPainter>
#include <QPalette>

namespace {
/// All pictures are drawn on a square of this side.
constexpr double Grid = 24;

constexpr QRgb Blue = 0x2f7dd1;
constexpr QRgb Green = 0x1fa463;
constexpr QRgb Amber = 0xe8930c;
constexpr QRgb Red = 0xd9454a;
constexpr QRgb Violet = 0x7d5bd6;
constexpr QRgb Slate = 0x56708f;

void Line(QPainter &painter, std::initializer_list<QPointF> points)
{
    painter.drawPolyline(points.begin(), int(points.size()));
}

void Shape(QPainter &painter, std::initializer_list<QPointF> corners)
{
    painter.drawPolygon(corners.begin(), int(corners.size()));
}

void Fill(QPainter &painter)
{
    painter.setBrush(painter.pen().color());
}

void Sheet(QPainter &p)
{
    Shape(p, {{5, 3}, {14, 3}, {19, 8}, {19, 21}, {5, 21}});
}

void New(QPainter &p)
{
    Sheet(p);
    Line(p, {{12, 10}, {12, 16}});
    Line(p, {{9, 13}, {15, 13}});
}

void Open(QPainter &p)
{
    Line(p, {{3, 19}, {3, 5}, {9, 5}, {11, 7.5}, {19, 7.5}, {19, 11}});
    Shape(p, {{3, 19}, {6.5, 11}, {22, 11}, {18.5, 19}});
}

void Save(QPainter &p)
{
    Shape(p, {{4, 4}, {17, 4}, {20, 7}, {20, 20}, {4, 20}});
    Line(p, {{8, 4}, {8, 8.5}, {14, 8.5}});
    Line(p, {{8, 20}, {8, 13}, {16, 13}, {16, 20}});
}

void Start(QPainter &p)
{
    Fill(p);
    Shape(p, {{7, 5}, {19, 12}, {7, 19}});
}

void Pause(QPainter &p)
{
    Fill(p);
    p.drawRect(QRectF(7, 5.5, 2.5, 13));
    p.drawRect(QRectF(14.5, 5.5, 2.5, 13));
}

void Stop(QPainter &p)
{
    Fill(p);
    p.drawRect(QRectF(6, 6, 12, 12));
}

void Results(QPainter &p)
{
    p.drawRoundedRect(QRectF(3.5, 3.5, 17, 17), 2, 2);
    Line(p, {{8, 16.5}, {8, 13.5}});
    Line(p, {{12, 16.5}, {12, 10.5}});
    Line(p, {{16, 16.5}, {16, 7.5}});
}

void Help(QPainter &p)
{
    p.drawEllipse(QPointF(12, 12), 9, 9);
    p.drawArc(QRectF(9.3, 7, 5.4, 5.4), 170 * 16, -250 * 16);
    Line(p, {{12.4, 12.4}, {12, 13.6}});
    Line(p, {{12, 16.6}, {12, 16.7}});
}

void Ranking(QPainter &p)
{
    p.drawEllipse(QPointF(10.5, 10.5), 8, 8);
    Line(p, {{16.5, 16.5}, {21.5, 21.5}});
    Line(p, {{7, 13.5}, {7, 12}});
    Line(p, {{10.5, 13.5}, {10.5, 9.5}});
    Line(p, {{14, 13.5}, {14, 7.2}});
}

void Page(QPainter &p)
{
    p.drawRoundedRect(QRectF(3, 3.5, 18, 17), 2, 2);
    Line(p, {{3, 8.5}, {21, 8.5}});
    Line(p, {{9.8, 12}, {7.3, 14.5}, {9.8, 17}});
    Line(p, {{14.2, 12}, {16.7, 14.5}, {14.2, 17}});
}

void Checklist(QPainter &p)
{
    for (const double y : {5.5, 12.0}) {
        Line(p, {{3, y}, {5.2, y + 2.2}, {9, y - 2}});
        Line(p, {{13, y}, {21, y}});
    }
    p.drawEllipse(QPointF(5.8, 18.8), 2, 2);
    Line(p, {{13, 18.8}, {21, 18.8}});
}

void Upload(QPainter &p)
{
    Line(p, {{4, 15}, {4, 20.5}, {20, 20.5}, {20, 15}});
    Line(p, {{12, 15.5}, {12, 3.5}});
    Line(p, {{7, 8.5}, {12, 3.5}, {17, 8.5}});
}

void PaperPlane(QPainter &p)
{
    Shape(p, {{20.5, 3.5}, {14.5, 21}, {10.5, 13.5}, {3, 9.5}});
    Line(p, {{20.5, 3.5}, {10.5, 13.5}});
}

void Listing(QPainter &p)
{
    for (const double y : {5.5, 12.0, 18.5}) {
        p.drawRect(QRectF(3.5, y - 1, 2, 2));
        Line(p, {{10, y}, {20.5, y}});
    }
}

void Sliders(QPainter &p)
{
    Fill(p);
    for (const QPointF knob : {QPointF(15, 5.5), QPointF(8.5, 12), QPointF(14, 18.5)}) {
        Line(p, {{3.5, knob.y()}, {20.5, knob.y()}});
        p.drawEllipse(knob, 1.7, 1.7);
    }
}

void Clock(QPainter &p)
{
    p.drawEllipse(QPointF(12, 12), 9.5, 9.5);
    Line(p, {{12, 6.5}, {12, 12}, {16, 14.5}});
}

void Globe(QPainter &p)
{
    p.drawEllipse(QPointF(12, 12), 9.5, 9.5);
    p.drawEllipse(QPointF(12, 12), 4, 9.5);
    Line(p, {{2.5, 12}, {21.5, 12}});
}

void Prompt(QPainter &p)
{
    Line(p, {{4.5, 6.5}, {10.5, 12}, {4.5, 17.5}});
    Line(p, {{13, 18}, {20, 18}});
}

void Plus(QPainter &p)
{
    Line(p, {{12, 5}, {12, 19}});
    Line(p, {{5, 12}, {19, 12}});
}

void Tag(QPainter &p)
{
    Shape(p, {{3.5, 3.5}, {12, 3.5}, {21, 12.5}, {12.5, 21}, {3.5, 12}});
    p.drawEllipse(QPointF(8, 8), 0.8, 0.8);
}

void TwoSheets(QPainter &p)
{
    p.drawRoundedRect(QRectF(8.5, 8.5, 12, 12), 2, 2);
    Line(p, {{3.5, 15.5}, {3.5, 3.5}, {15.5, 3.5}});
}

void Chain(QPainter &p)
{
    p.drawRoundedRect(QRectF(1.5, 7.5, 12.5, 7), 3.5, 3.5);
    p.drawRoundedRect(QRectF(10, 10, 12.5, 7), 3.5, 3.5);
}

void Shield(QPainter &p)
{
    Shape(p, {{12, 2.5}, {20, 5.5}, {19, 15}, {12, 21.5}, {5, 15}, {4, 5.5}});
}

void Key(QPainter &p)
{
    p.drawEllipse(QPointF(7.5, 16.5), 4.5, 4.5);
    Line(p, {{11, 13}, {20.5, 3.5}});
    Line(p, {{17, 7}, {20.5, 10.5}});
}

void Curve(QPainter &p)
{
    Line(p, {{3.5, 3.5}, {3.5, 20.5}, {20.5, 20.5}});
    Line(p, {{7.5, 15}, {11.5, 10}, {15, 13}, {20.5, 5.5}});
}

struct Drawing {
    QStringView Key;
    void (*Draw)(QPainter &);
    QRgb Color = 0; ///< 0: that of texts
    bool OnTile = false; ///< then the tile has the colour, and the lines are white
};

constexpr Drawing Drawings[] = {
    {u"New", New},
    {u"Open", Open},
    {u"Save", Save},
    {u"Start", Start, Green},
    {u"Pause", Pause, Amber},
    {u"Stop", Stop, Red},
    {u"Results", Results},
    {u"Help", Help},
    {u"Mission Manager", Listing, Slate, true},
    {u"Zevazezu", Ranking, Blue, true},
    {u"Page Builder", Page, Violet, true},
    {u"Zara Veveda", Checklist, Red, true},
    {u"Upload Manager", Upload, Green, true},
    {u"Submitter", PaperPlane, Amber, true},
    {u"Wordtracker Keywords", Key, Amber, true},
    {u"Loglumen Analytics", Curve, Green, true},
    {u"Scheduler", Clock, Slate, true},
    {u"Tagwarden", Tag, Red, true},
    {u"Multi-File Tag Editor", Tag, Red, true},
    {u"Duplicate Tag Finder", TwoSheets, Red, true},
    {u"Missing Tag Finder", Help, Red, true},
    {u"Tether Mark", Chain, Blue, true},
    {u"Cloak Well", Shield, Violet, true},
    {u"Application", Sliders, Slate, true},
    {u"Connection", Globe, Slate, true},
    {u"Tool", Prompt, Slate, true},
    {u"Add New", Plus, Slate, true},
};

/// Leaves the painter set to the tile's middle.
void DrawTile(QPainter &painter, const QColor &color)
{
    QLinearGradient shade(0, 0, 0, Grid);
    shade.setColorAt(0, color.lighter(112));
    shade.setColorAt(1, color.darker(118));
    painter.setPen(Qt::NoPen);
    painter.setBrush(shade);
    painter.drawRoundedRect(QRectF(0, 0, Grid, Grid), 5.5, 5.5);
    constexpr double Share = 0.62;
    painter.translate(Grid * (1 - Share) / 2, Grid * (1 - Share) / 2);
    painter.scale(Share, Share);
}

class Engine : public QIconEngine {
public:
    explicit Engine(const Drawing &drawing)
        : m_drawing(drawing)
    {
    }

    QIconEngine *clone() const override { return new Engine(m_drawing); }

    QPixmap pixmap(const QSize &size, QIcon::Mode mode, QIcon::State) override
    {
        QPixmap picture(size);
        picture.fill(Qt::transparent);
        QPainter painter(&picture);
        Draw(painter, qMin(size.width(), size.height()), mode);
        if (mode == QIcon::Disabled) { // as a whole, or crossing lines would show
            painter.resetTransform();
            painter.setCompositionMode(QPainter::CompositionMode_DestinationIn);
            painter.fillRect(picture.rect(), QColor(0, 0, 0, m_drawing.OnTile ? 110 : 70));
        }
        return picture;
    }

    void paint(QPainter *painter, const QRect &place, QIcon::Mode mode, QIcon::State state) override
    {
        painter->drawPixmap(place, pixmap(place.size() * painter->device()->devicePixelRatio(), mode, state));
    }

private:
    void Draw(QPainter &painter, int side, QIcon::Mode mode) const
    {
        painter.setRenderHint(QPainter::Antialiasing);
        painter.scale(side / Grid, side / Grid);
        QColor lines = QApplication::palette().color(QPalette::WindowText);
        if (m_drawing.OnTile) {
            DrawTile(painter, m_drawing.Color);
            lines = Qt::white;
        } else if (m_drawing.Color != 0 && mode != QIcon::Disabled) {
            lines = m_drawing.Color;
        }
        painter.setBrush(Qt::NoBrush);
        painter.setPen(QPen(lines, m_drawing.OnTile ? 2 : 1.6, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
        m_drawing.Draw(painter);
    }

    const Drawing &m_drawing;
};
} // namespace

QIcon ImageList::Picture(const QString &key)
{
    for (const Drawing &drawing : Drawings)
        if (drawing.Key == key)
            return QIcon(new Engine(drawing));
    return {};
}
