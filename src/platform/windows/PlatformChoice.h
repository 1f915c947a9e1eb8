#pragma once

/// Lets a program start with or without a screen: scheduled runs go through the same windows
/// wherever they are started. To be made before the application object.
class PlatformChoice {
public:
    PlatformChoice();
    /// To be called once the application object exists. False when nobody can see its windows.
    bool Finish() const;
    /// Whether the platform in use has one, whoever chose it.
    static bool HasScreen();

private:
    bool m_givenByUser;
};
