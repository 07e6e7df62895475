#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace ContentBuild {

/// Returns a line for each text that exists in one language but not in another, and for each text or picture that
/// templates, configs and guides of levels name although it doesn't exist. If a language lacks many texts, lists only
/// some of them, and the number of the others.
std::vector<std::string> MissingNames(const std::filesystem::path& content);

} // namespace ContentBuild
