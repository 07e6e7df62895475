#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace ContentBuild {

/// What somebody would read in another language, or as a bare term: a line for each text that one language has and
/// another one lacks, and for each term of templates and guides that none of them knows.
std::vector<std::string> CheckTexts(const std::filesystem::path& content);

} // namespace ContentBuild
