#pragma once

namespace OrderedSerializer {
class DataClasses;
}

namespace Puzzle::Match3 {

/// Makes known what levels, rule sets and replays store of the player's moves and of goals.
void AddPlayingClasses(OrderedSerializer::DataClasses& classes);

} // namespace Puzzle::Match3
