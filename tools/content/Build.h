#pragma once

#include <filesystem>

namespace ContentBuild {

/// Makes what the game reads out of what people make. Only results whose sources have changed are made anew. Throws at
/// the first source that is faulty, with a text that names it.
void Build(const std::filesystem::path& content, const std::filesystem::path& target);

} // namespace ContentBuild
