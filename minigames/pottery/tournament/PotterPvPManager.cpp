/*
 * Keeps a history of selected items for each step, of which the last is the current one, so that
 * undoing brings back an earlier choice.
 */
#include "minigames/pottery/tournament/PotterPvPManager.h"

#include "minigames/pottery/states/Steps.h"

#include <algorithm>

namespace QuonMinigames::PotterPvP {

bool IPotterPvPManager::IsSwitchingAvailable(StateType stage) const {
    const Potter::Step& step = Potter::Step::Of(stage);
    return step.isStage && !step.isTimed && !step.offersClay;
}

std::string IPotterPvPManager::GetSelectedId(StateType stage) const {
    const auto found = selectedItems.find(stage);
    return found == selectedItems.end() || found->second.empty() ? "" : found->second.back();
}

void IPotterPvPManager::SelectItem(StateType stage, const std::string& itemId) {
    selectedItems[stage].push_back(itemId);
    ++revertibleSelections;
}

void IPotterPvPManager::RevertSelection(StateType stage) {
    auto& picks = selectedItems[stage];
    // With picks {A, B, C} and two revertible selections, {A} remains. The minimum keeps the size
    // from wrapping below zero.
    picks.resize(picks.size() - std::min(picks.size(), revertibleSelections));
    revertibleSelections = 0;
}

} // namespace QuonMinigames::PotterPvP
