#pragma once

#include "controls/TextBox.h"

/// For keywords, one a line.
class KeywordBox : public TextBox {
    Q_OBJECT
public:
    explicit KeywordBox(QWidget *parent = nullptr);

protected:
    /// Of a copied table only the keywords come in.
    void insertFromMimeData(const QMimeData *source) override;
};
