#include "controls/Layouts.h"

#include <QApplication>
#include <QGroupBox>
#include <QHBoxLayout>
#include <QLabel>
#include <QPushButton>
#include <QStyle>

QLabel *LabelFor(QWidget *control, const QString &text)
{
    auto *label = new QLabel(text);
    label->setBuddy(control);
    return label;
}

QLabel *LabelAbove(QWidget *control, const QString &text)
{
    QLabel *label = LabelFor(control, text);
    label->setContentsMargins(0, 4, 0, 0);
    return label;
}

QLabel *Paragraph(const QString &text)
{
    auto *label = new QLabel(text);
    label->setWordWrap(true);
    return label;
}

QLabel *Hint(const QString &text)
{
    QLabel *label = Paragraph(text);
    label->setForegroundRole(QPalette::PlaceholderText);
    return label;
}

QHBoxLayout *BoxRow(QWidget *box, const QList<QWidget *> &beside)
{
    auto *row = new QHBoxLayout;
    row->addWidget(box, 1);
    for (QWidget *control : beside)
        row->addWidget(control);
    return row;
}

QHBoxLayout *SentenceRow(const QList<QWidget *> &parts, int indent)
{
    auto *row = new QHBoxLayout;
    row->setContentsMargins(indent, 0, 0, 0);
    row->setSpacing(6);
    for (QWidget *part : parts)
        row->addWidget(part);
    row->addStretch();
    return row;
}

QGridLayout *FieldGrid(const QList<std::pair<QString, QWidget *>> &fields)
{
    constexpr int SecondHalf = 3; // behind caption, control and a gap
    auto *grid = new QGridLayout;
    for (int i = 0; i < fields.size(); ++i) {
        const auto &[caption, control] = fields[i];
        const int column = i % 2 * SecondHalf;
        grid->addWidget(LabelFor(control, caption), i / 2, column);
        const bool narrow = control->maximumWidth() < QWIDGETSIZE_MAX;
        grid->addWidget(control, i / 2, column + 1, narrow ? Qt::AlignLeft : Qt::Alignment());
        grid->setColumnStretch(column + 1, 1);
    }
    grid->setColumnMinimumWidth(SecondHalf - 1, 8);
    return grid;
}

QHBoxLayout *ButtonRow(const QList<QPushButton *> &left, const QList<QPushButton *> &right)
{
    auto *row = new QHBoxLayout;
    for (QPushButton *button : left)
        row->addWidget(button);
    row->addStretch();
    for (QPushButton *button : right)
        row->addWidget(button);
    return row;
}

QVBoxLayout *PageLayout(QWidget *page)
{
    auto *layout = new QVBoxLayout(page);
    layout->setContentsMargins(20, 18, 20, 18);
    layout->setSpacing(12);
    return layout;
}

QVBoxLayout *AddGroup(QVBoxLayout *layout, const QString &name, const QString &caption)
{
    auto *frame = Named(new QGroupBox(caption), name);
    layout->addWidget(frame);
    auto *inner = new QVBoxLayout(frame);
    inner->setContentsMargins(14, 12, 14, 12);
    inner->setSpacing(6);
    return inner;
}

int TextIndent()
{
    const QStyle *style = QApplication::style();
    return style->pixelMetric(QStyle::PM_IndicatorWidth)
        + style->pixelMetric(QStyle::PM_CheckBoxLabelSpacing);
}
