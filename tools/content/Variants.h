#pragma once

#include <string>

namespace ContentBuild {

/// Returns one variant of a drawing: each element with data-one-of keeps only one of its children. Each child has its
/// turn before any of them is repeated.
std::string DrawVariant(const std::string& svg, unsigned number);

} // namespace ContentBuild
