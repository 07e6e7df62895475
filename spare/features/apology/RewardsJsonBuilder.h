/*
 * Collects rewards in a list through chained calls and writes the list as indented JSON at the
 * end. The named methods fix a type and subtype and pass through AddReward, so the rewards keep
 * the order of the calls, and equal ones are not merged.
 */
#pragma once

#include "app/economy/RewardEnroller.h"
#include "engine/content/JsonFields.h"

namespace Dodi {

/// Builds the rewards of an apology in the form in which the game reads them, for developers who patch saves:
///
///     RewardsJsonBuilder().AddGold(300).AddInfinityLive(60).ToJson()
class RewardsJsonBuilder {
public:
    std::vector<RewardInfo> Rewards;

    // Must return a reference: the `auto&` of the methods below binds to it, and the chain goes on
    // with the same builder.
    RewardsJsonBuilder& AddReward(RewardInfo reward) {
        Rewards.push_back(std::move(reward));
        return *this;
    }
    // Copies the rewards. They must not be this builder's own list, since a vector can't insert a
    // range of itself.
    RewardsJsonBuilder& AddRewards(const std::vector<RewardInfo>& rewards) {
        Rewards.insert(Rewards.end(), rewards.begin(), rewards.end());
        return *this;
    }

    auto& AddGold(int amount) { return AddReward(RewardInfo::HardCurrency(amount)); }
    auto& AddLives(int amount) { return AddReward({"Lives", "Count", amount}); }
    // The amount of an infinite reward is its length in minutes; the subtype tells it from a
    // count.
    auto& AddInfinityLive(int minutes) { return AddReward({"Lives", "Infinity", minutes}); }
    auto& AddSaw(int amount) { return AddReward({"IngameBooster", "Saw", amount}); }
    auto& AddDart(int amount) { return AddReward({"IngameBooster", "Dart", amount}); }
    auto& AddAnvil(int amount) { return AddReward({"IngameBooster", "Anvil", amount}); }
    auto& AddReshuffle(int amount) { return AddReward({"IngameBooster", "Reshuffle", amount}); }
    auto& AddBombs(int amount) { return AddReward({"StartLevelBooster", "Bomb", amount}); }
    auto& AddRockets(int amount) { return AddReward({"StartLevelBooster", "Rocket", amount}); }
    auto& AddDiscoBall(int amount) { return AddReward({"StartLevelBooster", "DiscoBall", amount}); }
    auto& InfinityBomb(int minutes) { return AddReward({"StartLevelBooster", "InfinityBomb", minutes}); }
    auto& InfinityRocket(int minutes) { return AddReward({"StartLevelBooster", "InfinityRocket", minutes}); }
    auto& InfinityDiscoBall(int minutes) { return AddReward({"StartLevelBooster", "InfinityDiscoBall", minutes}); }

    /// Leaves out rewards without an amount.
    std::string ToJson() const {
        // Works on a copy, so the list stays complete and the builder can be used further.
        // AddGold(300).AddSaw(0) writes the gold alone.
        auto present = Rewards;
        std::erase_if(present, [](const RewardInfo& reward) { return reward.Amount <= 0; });
        return Engine::ToJson(present).ToText(Engine::Json::Layout::Indented);
    }
};

} // namespace Dodi
