#pragma once

#include "merge/rules/Board.h"

namespace MergeGame {

/// Picks one of the chain's quests for the board as it is now; none when no quest suits it.
std::optional<TargetStageList> GenerateQuest(const QuestConfig& chain, const BoardLogic& board,
                                             const std::function<bool(ObjectType type, int stage)>& isSold);

} // namespace MergeGame
