#pragma once

#include "merge/rules/Board.h"

namespace MergeGame {

/// Chooses a quest of an automatic chain that suits the present board. Returns nothing if there is none.
std::optional<TargetStageList> GenerateQuest(const QuestConfig& chain, const BoardLogic& board,
                                             const std::function<bool(ObjectType type, int stage)>& isSold);

} // namespace MergeGame
