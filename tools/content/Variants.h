#pragma once

#include <string>

namespace ContentBuild {

/// One of the many pictures that a drawing can be: of every element with data-one-of only one child is there. Each of
/// them has its turn before any comes again.
std::string DrawVariant(const std::string& svg, unsigned number);

} // namespace ContentBuild
