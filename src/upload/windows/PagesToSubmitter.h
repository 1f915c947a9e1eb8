#pragma once

class QWidget;
struct UploadMission;

/// Puts the queue's web pages into a submitter mission of the user's choice, new or not, and opens it.
void AddPagesToSubmitter(const UploadMission &mission, QWidget *owner);
