#pragma once

#include <memory>
#include <string_view>

namespace Puzzle {
class LevelData;
}

namespace Puzzle::Match3 {

/// Makes a level of a text that people write; content/README.md says how. A text that is wrong throws, and says where.
std::shared_ptr<LevelData> ReadLevelText(std::string_view text);

} // namespace Puzzle::Match3
