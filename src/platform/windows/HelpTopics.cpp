#include "platform/windows/HelpTopics.h"

namespace {
HelpTopics::Viewer &CurrentViewer()
{
    static HelpTopics::Viewer viewer;
    return viewer;
}
} // namespace

void HelpTopics::Show(int topic)
{
    if (CurrentViewer())
        CurrentViewer()(topic);
}

void HelpTopics::SetViewer(const Viewer &viewer)
{
    CurrentViewer() = viewer;
}
