#pragma once

#include "missions/MissionSeal.h"

#include <QString>

#include <optional>

class PageTags;
struct PageMission;

/// Makes the page of a mission and hands it on. What cannot be read or written throws RunTimeError.
namespace PageBuilder {
/// True for an engine that takes no pages, a directory or a paid listing. The user is told why,
/// unless `dontPrompt`.
bool CheckEngineforCatalog(const QString &engine, bool dontPrompt);

struct Objection {
    enum Subject { Keywords, PageName, Template, OutputDirectory, Image };
    Subject About;
    QString Text;
};
/// The first thing that keeps the page from being built. Makes the output folder.
std::optional<Objection> Prepare(const PageMission &mission);

/// Whether the user allows the mission what it does, if somebody else has made it.
bool IsAllowed(const PageMission &mission, MissionTrust &trust);
/// Writes the page over an older one, and tells the submitter, the keyword list and the upload
/// manager of it, as the mission asks. An image of another folder is copied beside the page, and the mission
/// names the copy from then on. Returns the tags that the page got.
PageTags Build(PageMission &mission);
/// Adds the page and its image to the upload manager's changed files, if the mission asks for
/// that and the page has been built.
void QueueForUpload(const PageMission &mission);
} // namespace PageBuilder
