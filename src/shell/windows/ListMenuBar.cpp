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

#include <QAbstractButton>
#include <QAction>
#include <QLabel>
#include <QPainter>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

namespace {
constexpr int Margin = 10;
constexpr int PictureSide = 28;

class Entry : public QAbstractButton {
public:
    Entry(const QString &picture, const QString &caption)
        : m_caption(caption)
    {
        setObjectName(caption);
        setAccessibleName(caption);
        setIcon(ImageList::Picture(picture));
        setAttribute(Qt::WA_Hover);
        setFocusPolicy(Qt::TabFocus); // a click leaves the focus in the active window
        setFixedHeight(PictureSide + 12);
    }

protected:
    void paintEvent(QPaintEvent *) override
    {
        QPainter painter(this);
        painter.setRenderHint(QPainter::Antialiasing);
        if (isEnabled() && (underMouse() || hasFocus())) {
            painter.setPen(hasFocus() ? QPen(ImageList::HintOnGround) : QPen(Qt::NoPen));
            painter.setBrush(ImageList::Ground.lighter(isDown() ? 190 : 150));
            painter.drawRoundedRect(QRectF(rect()).adjusted(0.5, 0.5, -0.5, -0.5), 7, 7);
        }
        const QRect picture(Margin, (height() - PictureSide) / 2, PictureSide, PictureSide);
        icon().paint(&painter, picture, Qt::AlignCenter, isEnabled() ? QIcon::Normal : QIcon::Disabled);
        const QRect words = rect().adjusted(picture.right() + Margin + 1, 0, -4, 0);
        painter.setPen(palette().color(QPalette::WindowText));
        painter.drawText(words, Qt::AlignVCenter,
                         fontMetrics().elidedText(m_caption, Qt::ElideRight, words.width()));
    }

private:
    QString m_caption;
};

template <class Receiver, class Handler>
Entry *AddEntry(QVBoxLayout *layout, const QString &picture, const QString &caption, Receiver *receiver,
                Handler handler)
{
    auto *entry = new Entry(picture, caption);
    layout->addWidget(entry);
    ConnectHandler(entry, &QAbstractButton::clicked, receiver, handler);
    return entry;
}

void AddGroupCaption(QVBoxLayout *layout, const QString &caption)
{
    QLabel *label = Heading(caption.toUpper(), 0.82);
    label->setForegroundRole(QPalette::PlaceholderText);
    label->setContentsMargins(Margin, 20, 0, 4);
    layout->addWidget(label);
}

QLayout *ProductMark()
{
    auto *row = new QHBoxLayout;
    row->setContentsMargins(Margin, 10, 0, 0);
    row->setSpacing(Margin);
    row->addWidget(PictureLabel(CommonModule::ProgramIcon(), PictureSide));
    row->addWidget(Heading(AppInfo::ProductName(), 1.5), 1);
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
    setFixedWidth(qMax(184, fontMetrics().horizontalAdvance(u"Upload Manager"_s) + PictureSide + 6 * Margin));
    setWidgetResizable(true);
    setWidget(new QWidget);

    auto *layout = new QVBoxLayout(widget());
    layout->setContentsMargins(8, 8, 8, 8);
    layout->setSpacing(2);
    layout->addLayout(ProductMark());
    AddGroupCaption(layout, u"New Mission"_s);
    for (const MissionKind &kind : MissionKinds::All())
        AddEntry(layout, kind.Name, kind.Name, &frame, [&frame, type = kind.Type] {
            frame.NewMission(type);
        })->setToolTip(u"<p>%1</p>"_s.arg(kind.Description.toHtmlEscaped()));
    AddGroupCaption(layout, u"Settings"_s);
    AddEntry(layout, u"Application"_s, u"Application"_s, &frame, &MainMDIForm::mnuEditSettings_Click);
    AddEntry(layout, u"Connection"_s, u"Connection"_s, &frame, &MainMDIForm::mnuEditConnection_Click);
    AddGroupCaption(layout, u"Tools"_s);
    layout->addLayout(m_tools);
    AddEntry(layout, u"Add New"_s, u"Add New"_s, &frame, &MainMDIForm::AddUserTool);
    layout->addStretch();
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
        entry->setToolTip(path);
        entry->setContextMenuPolicy(Qt::ActionsContextMenu);
        ConnectHandler(entry->addAction(u"&Remove"_s), &QAction::triggered, this, [this, path] {
            UserTools::Remove(path);
            ShowUserTools();
        });
    }
}
