#include "minigames/pottery/tournament/PotterPvPManager.h"

#include <algorithm>

namespace QuonMinigames::PotterPvP {

bool PotterPvPManager::IsSwitchingAvailable(StateType stage) const {
    using enum StateType;
    return stage != Sculpting && stage != RawSelection && stage != SculptingRawSelection && stage != Firing &&
           stage != Final;
}

std::string PotterPvPManager::GetSelectedId(StateType stage) const {
    const auto found = selectedItems.find(stage);
    return found == selectedItems.end() || found->second.empty() ? "" : found->second.back();
}

void PotterPvPManager::SelectItem(StateType stage, const std::string& itemId) {
    selectedItems[stage].push_back(itemId);
    ++picksOfPhase;
}

void PotterPvPManager::RevertSelection(StateType stage) {
    auto& picks = selectedItems[stage];
    picks.resize(picks.size() - std::min(picks.size(), picksOfPhase));
    picksOfPhase = 0;
}

} // namespace QuonMinigames::PotterPvP
