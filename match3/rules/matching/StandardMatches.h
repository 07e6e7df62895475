#pragma once

#include <memory>
#include <vector>

namespace Puzzle::Match3 {

class MatchPatternData;

/// Returns the shapes in which chips match in all levels, with the special pieces that the larger ones make.
std::vector<std::shared_ptr<MatchPatternData>> StandardMatches();

} // namespace Puzzle::Match3
