#pragma once

#include "merge/rules/Board.h"

namespace MergeGame {

/// Of all that the chain may ask for, one thing that suits the player now. None: nothing does.
std::optional<TargetStageList> ThinkUpQuest(const QuestConfig& chain, const BoardLogic& board,
                                            const std::function<bool(ObjectType type, int stage)>& isSold);

} // namespace MergeGame
