#pragma once

#include <QDialog>

/// The product's name and version. As the title box of a start it offers to stay away.
class frmAbout : public QDialog {
    Q_OBJECT
public:
    frmAbout(QWidget *owner, bool titleBox);
};
