#pragma once

#include <QString>

#include <functional>

class QWidget;

/// Services outside the program that know which keywords people search for. Their
/// connectors sign up here, so that a keyword list can import without knowing them.
namespace KeywordServices {
enum class Service { Research, LogAnalysis };

struct Reply {
    QString Keywords{}; ///< one a line
    bool Cancelled = false;
    QString NoKeywordsMsg{}; ///< what to tell the user when there are none
};
/// Asks the service, and the user where needed, in dialogs over the window.
using Connector = std::function<Reply(QWidget *window)>;

void SetConnector(Service service, const Connector &connector);
Reply Fetch(Service service, QWidget *window);
} // namespace KeywordServices
