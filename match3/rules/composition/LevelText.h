#pragma once

#include <memory>
#include <string_view>

namespace Puzzle {
class LevelData;
}

namespace Puzzle::Match3 {

/// Creates a level from its text form, which content/README.md describes. Throws if the text is wrong; the message
/// contains the line number.
std::shared_ptr<LevelData> ReadLevelText(std::string_view text);

} // namespace Puzzle::Match3
