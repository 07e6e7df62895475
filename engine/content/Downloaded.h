#pragma once

#include "engine/app/Application.h"

namespace Engine {

/// Folder for content that was not shipped with the game. It has the same subfolders as the shipped content, and can
/// add files to that, but replaces none.
inline std::string DownloadedContent() { return App().settings.dataFolder + "/content"; }

class Archive;

/// Copies a file from a package into the folder DownloadedContent(). Returns false if its name leads out of the folder,
/// if it is missing or damaged, or if it cannot be written.
bool AddToDownloadedContent(const Archive& package, const std::string& name);

} // namespace Engine
