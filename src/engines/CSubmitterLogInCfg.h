#pragma once

#include <QString>

/// How one submission site wants its users to log in.
struct CSubmitterLogInCfg {
    int Phase = 0; ///< 1 once the log-in form is being sent
    QString LogInPage;
    QString ParsePattern;
    QString ParsePatternMap; ///< which value goes into which field
    QString Pattern; ///< the request when the page gives none
    QString PatternReplace;
    QString Success;
    QString NonSuccess;
    QString RequestMethod;
    QString AccountSignUpURL;

    void Initialize(const QString &packName);
};
