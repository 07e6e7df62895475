#pragma once

#include "engine/app/Application.h"

namespace Engine {

/// Where content lies that was not shipped with the game, laid out as the shipped one. It can add to that, and replaces
/// none of it.
inline std::string DownloadedContent() { return App().settings.dataFolder + "/content"; }

class Archive;

/// Puts a file of a package there. Not one that has its place elsewhere, or is damaged.
bool AddToDownloadedContent(const Archive& package, const std::string& name);

} // namespace Engine
