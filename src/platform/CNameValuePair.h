#pragma once

#include <QString>

struct CNameValuePair {
    QString Name;
    QString Value;
};
