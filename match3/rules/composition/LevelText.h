#pragma once

#include <memory>
#include <string_view>

namespace Puzzle {
class LevelData;
}

namespace Puzzle::Match3 {

/// Creates a level from its text form, which content/README.md describes. Throws if the text is wrong. The message
/// contains the line number, unless the mistake only shows at the end, such as rows of the board that differ in length.
std::shared_ptr<LevelData> ReadLevelText(std::string_view text);

} // namespace Puzzle::Match3
