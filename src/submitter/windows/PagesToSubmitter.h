#pragma once

#include <QStringList>

class QWidget;

/// Puts the web pages of an upload queue into a submitter mission of the user's choice, new or
/// not, and opens it.
void AddPagesToSubmitter(const QString &domain, const QStringList &queue, QWidget *owner);
