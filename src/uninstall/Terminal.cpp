/*
 * Presents messages and yes-or-no questions as plain text, with errors on the error stream.
 */
#include "uninstall/Terminal.h"

#include <iostream>
#include <string>

#include <unistd.h>

using namespace Qt::StringLiterals;

bool Terminal::HasUser()
{
    return isatty(STDIN_FILENO) == 1;
}

int Terminal::Show(Questions::Box &box)
{
    enum { NoAnswer = 0, Yes = 1, No = 2 };
    std::ostream &out = box.Picture == Questions::Icon::Error ? std::cerr : std::cout;
    out << qUtf8Printable((QStringList(box.Text) + box.List).join(u'\n')) << std::endl;
    // A message needs no answer, and a script's input must not be read as one.
    if (box.Buttons.size() < 2 || !HasUser())
        return NoAnswer;
    out << "[yes/no] " << std::flush;
    std::string line;
    std::getline(std::cin, line);
    const QString answer = QString::fromStdString(line).trimmed().toLower();
    // An empty line or the end of the input counts as No.
    return answer == "yes"_L1 || answer == "y"_L1 ? Yes : No;
}
