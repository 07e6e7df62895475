#pragma once

#include "match3/rules/elements/Parameters.h"

#include <vector>

namespace Puzzle::Match3 {

/// `letter` is 'A' to 'T', without 'H'.
GroupType GroupTypeOf(char letter);

/// Returns the groups that can be in a cell already when an object of the given group arrives there. Only the arriving
/// object is asked, so it can matter which of two objects comes first. Throws for a group without relations.
std::vector<GroupType> CompatibleGroups(GroupType type);

} // namespace Puzzle::Match3
