/*
 * Picks the first target in the scenes whose list of reward types contains the type of the given
 * reward.
 */
#include "ui/shop/RewardTarget.h"

#include "engine/app/Application.h"
#include "engine/scene/Scenes.h"

#include <algorithm>

namespace Dodi {

RewardTarget* RewardTarget::Find(const RewardInfo& reward) {
    for (RewardTarget* target : Engine::App().scenes.FindAll<RewardTarget>())
        if (std::ranges::count(target->rewardTypes, reward.Type)) return target;
    return nullptr;
}

} // namespace Dodi
