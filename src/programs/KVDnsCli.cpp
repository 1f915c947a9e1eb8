#include "dnsserver/DnsServer.h"

#include <cstdlib>
#include <iostream>
#include <string>

/// Serves the program that started it, and ends with it.
int main()
{
    DnsServer server([](const QByteArray &line) { std::cout << line.constData() << std::endl; });
    for (std::string line; std::getline(std::cin, line);)
        server.Handle(QByteArray::fromStdString(line));
    std::_Exit(EXIT_SUCCESS); // look-ups that hang hold nothing up
}
