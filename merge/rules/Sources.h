#pragma once

#include "merge/rules/Stack.h"

namespace MergeGame {

/// People ask for what the board of a new player can give. Whoever is in the middle of an event when that board gets
/// new sources, such as a birdhouse, gets them too: in the box where they lie now, or on his pile when that is open.
void AddNewSources(MergeSaveData& save, StackData& stack, const BoardData& start, const MainConfig& config);

} // namespace MergeGame
