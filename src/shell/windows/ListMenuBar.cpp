#include "shell/windows/ListMenuBar.h"

#include "platform/AppInfo.h"
#include "platform/ConnectHandler.h"
#include "platform/windows/Application.h"
#include "platform/windows/CommonModule.h"
#include "shell/UserTools.h"
#include "shell/windows/ImageList.h"
#include "shell/windows/Looks.h"
#include "shell/windows/MainMDIForm.h"
#include "shell/windows/MissionKinds.h"
#include "shell/windows/MissionManager.h"

#include <QAbstractButton>
#include <QAction>
#include <QLabel>
#include <QPainter>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

namespace {
constexpr int Margin = 10;
constexpr int PictureSide = 28;
constexpr int Edge = 8; ///< around the entries
constexpr char BesidePictures[] = "BesidePictures"; ///< what a narrow bar leaves out

void DrawFace(QPainter &painter, const QAbstractButton &button)
{
    painter.setRenderHint(QPainter::Antialiasing);
    if (!button.isEnabled() || !(button.underMouse() || button.hasFocus()))
        return;
    painter.setPen(button.hasFocus() ? QPen(ImageList::HintOnGround) : QPen(Qt::NoPen));
    painter.setBrush(ImageList::Ground.lighter(button.isDown() ? 190 : 150));
    painter.drawRoundedRect(QRectF(button.rect()).adjusted(0.5, 0.5, -0.5, -0.5), 7, 7);
}

/// The plus beside a kind of mission.
class NewButton : public QAbstractButton {
public:
    explicit NewButton(const QString &kind)
    {
        setObjectName(u"New "_s + kind);
        setProperty(BesidePictures, true);
        setAccessibleName(u"New %1 Mission"_s.arg(kind));
        setAttribute(Qt::WA_Hover);
        setFocusPolicy(Qt::TabFocus);
        setFixedSize(PictureSide - 6, PictureSide - 6);
    }

protected:
    void paintEvent(QPaintEvent *) override
    {
        QPainter painter(this);
        DrawFace(painter, *this);
        painter.setPen(QPen(palette().color(QPalette::WindowText), 1.6, Qt::SolidLine, Qt::RoundCap));
        painter.translate(QRectF(rect()).center());
        painter.drawLine(-5, 0, 5, 0);
        painter.drawLine(0, -5, 0, 5);
    }
};

/// Checked while its tool is in front.
class Entry : public QAbstractButton {
public:
    Entry(const QString &picture, const QString &caption)
        : m_caption(caption)
    {
        setObjectName(caption);
        setAccessibleName(caption);
        setCheckable(true);
        setIcon(ImageList::Picture(picture));
        setAttribute(Qt::WA_Hover);
        setFocusPolicy(Qt::TabFocus); // a click leaves the focus in the active window
        setMinimumSize(PictureSide,
                       PictureSide - 6); // on a low screen they move together before the bar scrolls
        setMaximumHeight(PictureSide + 14);
    }

    QSize sizeHint() const override
    {
        return {PictureSide + 2 * Margin + fontMetrics().horizontalAdvance(m_caption) + Edge,
                maximumHeight()};
    }

protected:
    void nextCheckState() override { } // a click only asks for the tool

    /// Beside a caption it would only cover the window.
    void resizeEvent(QResizeEvent *) override { setToolTip(HasCaption() ? QString() : m_caption); }

    void paintEvent(QPaintEvent *) override
    {
        QPainter painter(this);
        DrawFace(painter, *this);
        if (isChecked())
            DrawMark(painter);
        const int side = qMin(PictureSide, height() - 2);
        const QRect picture(Margin, (height() - side) / 2, PictureSide, side);
        icon().paint(&painter, picture, Qt::AlignCenter, isEnabled() ? QIcon::Normal : QIcon::Disabled);

        if (!HasCaption())
            return;
        QRect words = rect().adjusted(picture.right() + Margin + 1, 0, -4, 0);
        const int line = fontMetrics().height();
        // Rows differ by a pixel: the first one decides for all.
        const int rowHeight = parentWidget()->findChild<QAbstractButton *>()->height();
        const bool twoLines = !accessibleDescription().isEmpty() && rowHeight > 2 * line;
        words.setRect(words.left(), (height() - (twoLines ? 2 : 1) * line) / 2, words.width(), line);
        DrawLine(painter, words, m_caption, QPalette::WindowText);
        if (!twoLines)
            return;
        painter.setFont(Scaled(font(), 0.88));
        DrawLine(painter, words.translated(0, line), accessibleDescription(), QPalette::PlaceholderText);
    }

private:
    /// Else there is room for the pictures only.
    bool HasCaption() const { return width() >= 2 * PictureSide; }

    void DrawMark(QPainter &painter) const
    {
        painter.setPen(Qt::NoPen);
        painter.setBrush(QColor(255, 255, 255, 28));
        painter.drawRoundedRect(rect(), 7, 7);
        painter.setBrush(ImageList::MarkOnGround);
        painter.drawRoundedRect(QRect(0, 8, 3, height() - 16), 1.5, 1.5);
    }

    void DrawLine(QPainter &painter, const QRect &place, const QString &text, QPalette::ColorRole role) const
    {
        painter.setPen(palette().color(role));
        painter.drawText(place, Qt::AlignVCenter,
                         painter.fontMetrics().elidedText(text, Qt::ElideRight, place.width()));
    }

    QString m_caption;
};

template <class Receiver, class Handler>
Entry *AddEntry(QBoxLayout *layout, const QString &picture, const QString &caption, Receiver *receiver,
                Handler handler)
{
    auto *entry = new Entry(picture, caption);
    layout->addWidget(entry);
    ConnectHandler(entry, &QAbstractButton::clicked, receiver, handler);
    return entry;
}

/// A kind with files leads to the user's missions, and its plus to a new one.
QLayout *KindRow(const MissionKind &kind, MainMDIForm &frame)
{
    auto *row = new QHBoxLayout;
    const auto begin = [&frame, type = kind.Type] { frame.NewMission(type); };
    const auto list = [type = kind.Type] { MissionManager::ShowMissionList(type); };
    Entry *entry = kind.HasFiles() ? AddEntry(row, kind.Name, kind.Name, &frame, list)
                                   : AddEntry(row, kind.Name, kind.Name, &frame, begin);
    entry->setAccessibleDescription(kind.Purpose);
    if (kind.HasFiles()) {
        auto *plus = new NewButton(kind.Name);
        row->addWidget(plus, 0, Qt::AlignVCenter);
        ConnectHandler(plus, &QAbstractButton::clicked, &frame, begin);
    }
    return row;
}

void AddGroupCaption(QVBoxLayout *layout, const QString &caption)
{
    QLabel *label = Heading(caption.toUpper(), 0.82);
    label->setProperty(BesidePictures, true);
    label->setForegroundRole(QPalette::PlaceholderText);
    label->setContentsMargins(Margin, 0, 0, 2);
    layout->addSpacerItem(new QSpacerItem(0, 18, QSizePolicy::Minimum, QSizePolicy::Maximum));
    layout->addWidget(label);
}

QLayout *ProductMark()
{
    auto *row = new QHBoxLayout;
    row->setContentsMargins(Margin, 2, 0, 2);
    row->setSpacing(Margin);
    row->addWidget(PictureLabel(CommonModule::ProgramIcon(), PictureSide));
    QLabel *name = Heading(AppInfo::ProductName(), 1.5);
    name->setProperty(BesidePictures, true);
    row->addWidget(name, 1);
    return row;
}
} // namespace

ListMenuBar::ListMenuBar(MainMDIForm &frame)
    : m_tools(new QVBoxLayout)
{
    PutOnGround(this);
    setFrameShape(NoFrame);
    setFocusPolicy(Qt::NoFocus);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setWidgetResizable(true);
    setWidget(new QWidget);

    auto *layout = new QVBoxLayout(widget());
    layout->setContentsMargins(Edge, Edge, Edge, Edge);
    layout->setSpacing(0);
    layout->addLayout(ProductMark());
    AddGroupCaption(layout, u"Missions"_s);
    for (const MissionKind &kind : MissionKinds::All())
        layout->addLayout(KindRow(kind, frame));
    AddGroupCaption(layout, u"Settings"_s);
    AddEntry(layout, u"Application"_s, u"Application"_s, &frame, &MainMDIForm::mnuEditSettings_Click);
    AddEntry(layout, u"Connection"_s, u"Connection"_s, &frame, &MainMDIForm::mnuEditConnection_Click);
    AddGroupCaption(layout, u"Tools"_s);
    layout->addLayout(m_tools);
    AddEntry(layout, u"Add New"_s, u"Add New"_s, &frame, &MainMDIForm::AddUserTool);
    layout->addStretch();
    ShowNames(true);
}

void ListMenuBar::ShowNames(bool shown)
{
    constexpr int PicturesOnly = PictureSide + 2 * (Margin + Edge);
    for (QWidget *part : widget()->findChildren<QWidget *>())
        if (part->property(BesidePictures).isValid())
            part->setVisible(shown);
    widget()->layout()->activate(); // before the window is first shown, the rows would keep their old width
    const int most = 18 * fontMetrics().lineSpacing(); // the user's tools may have any name
    setFixedWidth(shown ? qBound(184, widget()->layout()->sizeHint().width(), most) : PicturesOnly);
}

void ListMenuBar::MarkTool(const QString &name)
{
    for (QAbstractButton *entry : findChildren<QAbstractButton *>())
        entry->setChecked(entry->objectName() == name);
}

void ListMenuBar::ShowUserTools()
{
    while (const std::unique_ptr<QLayoutItem> item{m_tools->takeAt(0)}) {
        item->widget()->hide();
        Application::DeleteWhenIdle(item->widget()); // its own menu may have asked for this
    }
    for (const QString &path : UserTools::Paths()) {
        Entry *entry =
            AddEntry(m_tools, u"Tool"_s, UserTools::Caption(path), this, [path] { UserTools::Run(path); });
        entry->setContextMenuPolicy(Qt::ActionsContextMenu);
        ConnectHandler(entry->addAction(u"&Remove"_s), &QAction::triggered, this, [this, path] {
            UserTools::Remove(path);
            ShowUserTools();
        });
    }
}
