#pragma once

#include "engine/app/Application.h"

namespace Engine {

/// Folder for content that was not shipped with the game. It has the same subfolders as the shipped content, and can
/// add files to that, but replaces none.
inline std::string DownloadedContent() { return App().settings.dataFolder + "/content"; }

class Archive;

/// Copies a file from a package into that folder. Returns false if its name leads out of the folder, or if it is
/// damaged.
bool AddToDownloadedContent(const Archive& package, const std::string& name);

} // namespace Engine
