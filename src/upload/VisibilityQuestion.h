#pragma once

enum class VisibilityAnswer { None, KeepAll, HidePercent, HideAll };
/// Warns that reports without their non-ranking keywords flatter the visibility figures, and asks
/// what to do with these.
VisibilityAnswer AskAboutVisibility();
