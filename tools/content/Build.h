#pragma once

#include <filesystem>

namespace ContentBuild {

/// Builds the files that the game reads from those that people write. Only results whose sources have changed are built
/// again. Throws at the first faulty source, with a message that names it.
void Build(const std::filesystem::path& content, const std::filesystem::path& target);

} // namespace ContentBuild
