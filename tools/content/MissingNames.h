#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace ContentBuild {

/// A line for each text that one language has and another one lacks, and for whatever templates, configs and guides
/// name and nobody has made: a text, which the player would see as a bare term, or a picture, where he would see
/// nothing.
std::vector<std::string> MissingNames(const std::filesystem::path& content);

} // namespace ContentBuild
