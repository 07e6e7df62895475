#pragma once

#include "match3/rules/elements/Parameters.h"

#include <vector>

namespace Puzzle::Match3 {

/// 'A' to 'T', without 'H'.
GroupType GroupTypeOf(char letter);

/// The groups that may be in a cell when an object of this one comes there. Only what comes is asked, so it may depend
/// on who is first. A group without any rule is an error.
std::vector<GroupType> GroupsBeside(GroupType type);

} // namespace Puzzle::Match3
