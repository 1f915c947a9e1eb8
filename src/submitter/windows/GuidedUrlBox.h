#pragma once

#include "controls/ComboBox.h"

#include <QSet>

/// The addresses that the guided submissions offer: sorted, and each once whatever its case.
class GuidedUrlBox : public ComboBox {
    Q_OBJECT
public:
    explicit GuidedUrlBox(QWidget *parent = nullptr);

    /// Without force an address enters only while the list is short enough to choose from.
    void AddGuidedUrl(const QString &url, bool force);
    void RemoveAllBut(const QStringList &urls);
    /// As if the user had chosen it; it enters the list when it is not there.
    void Choose(const QString &url);

private:
    QSet<QString> m_entries; ///< in upper case
};
