#pragma once

#include <QProxyStyle>

/// The system's style in the dress of this program: headings instead of frames, room in lists and
/// buttons, texts and edges that can be seen on any ground.
class ProgramStyle : public QProxyStyle {
public:
    using QProxyStyle::polish;
    void polish(QPalette &palette) override;

    void drawComplexControl(ComplexControl control, const QStyleOptionComplex *option, QPainter *painter,
                            const QWidget *widget) const override;
    void drawPrimitive(PrimitiveElement element, const QStyleOption *option, QPainter *painter,
                       const QWidget *widget) const override;
    QSize sizeFromContents(ContentsType type, const QStyleOption *option, const QSize &contents,
                           const QWidget *widget) const override;
    QIcon standardIcon(StandardPixmap picture, const QStyleOption *option,
                       const QWidget *widget) const override;
    int styleHint(StyleHint hint, const QStyleOption *option, const QWidget *widget,
                  QStyleHintReturn *answer) const override;
    QRect subControlRect(ComplexControl control, const QStyleOptionComplex *option, SubControl part,
                         const QWidget *widget) const override;

private:
    bool IsFusion() const;
    bool LacksEdges(const QStyleOption &option) const;
};
