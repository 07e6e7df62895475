#pragma once

#include "tools/content/Step.h"

namespace ContentBuild {

/// Deletes the pictures below these folders of `content/art` that no template, config or source file names. A text with
/// only the beginning of a name counts, too, since code may add the rest. Logs the pictures and returns their number.
/// Throws before anything is deleted if two pictures have the same name.
std::size_t DeleteUnusedPictures(const Path& content, const std::vector<std::string>& folders);

} // namespace ContentBuild
