#pragma once

#include <QScrollArea>

class MainMDIForm;
class QVBoxLayout;

/// The sidebar: the missions of each kind, new ones, the settings and the user's tools, one click away.
class ListMenuBar : public QScrollArea {
    Q_OBJECT
public:
    explicit ListMenuBar(MainMDIForm &frame);

    void ShowUserTools();
    /// Or only the pictures, where the missions need the room.
    void ShowNames(bool shown);
    /// The one in front; none for an empty name.
    void MarkTool(const QString &name);

private:
    QVBoxLayout *m_tools;
};
