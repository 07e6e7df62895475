#pragma once

#include <memory>
#include <vector>

namespace Puzzle::Match3 {

class MatchPatternData;

/// The shapes in which chips match in all levels, and the special pieces that the larger ones make.
std::vector<std::shared_ptr<MatchPatternData>> StandardMatches();

} // namespace Puzzle::Match3
