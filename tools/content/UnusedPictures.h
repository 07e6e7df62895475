#pragma once

#include "tools/content/Step.h"

namespace ContentBuild {

/// Deletes the pictures below these folders of `content/art` that nobody names: no template, no config and none of the
/// code beside the content, which may also name only the beginning. Lists them on the way, and answers how many there
/// were. Throws before anything is deleted when two pictures have the same name.
std::size_t DeleteUnusedPictures(const Path& content, const std::vector<std::string>& folders);

} // namespace ContentBuild
