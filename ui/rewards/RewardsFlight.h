#pragma once

#include "base/Fields.h"
#include "engine/motion/Tween.h"
#include "engine/scene/SceneObject.h"
#include "ui/rewards/RewardView.h"

#include <span>

namespace Dodi {

/// How rewards fly from a window to their targets.
struct RewardsFlight {
    float chestRewardsFlyToTargetInterval = 0.35f; // seconds between two rewards
    float currencyInterval = -1;                   // the same for coins; negative = the same as others
    std::string rewardFlight = "flights/Reward";   // empty: they shrink where they are
    std::string currencyFlight = "flights/Coins";
    std::string livesFlight;                              // empty = rewardFlight
    float currencySwells = 0.1f, currencyShrinks = 0.25f; // seconds in which coins grow and shrink before they fly
    /// True: only coins with a picture of their own (a pile) fly as several coins; others fly like other rewards.
    bool onlyPilesBurst = false;
    bool lastFliesFirst = false;
    bool hasFinale = true;                        // the target reacts more to the last reward
    float endPause = 0.25f;                       // seconds after the last landing, so that the player can see it
    Engine::Ref<Engine::SceneObject> iconTrailFx; // behind each reward that flies; may be missing
    RewardGreeting greeting;                      // in templates, its fields stand among these

    void Describe(Base::Fields& f);

    /// Sends the rewards to their targets, above all children of `parent`. `targetOf` returns null if the player can't
    /// see where a reward goes.
    Engine::Sequence Send(std::span<const Engine::Ref<RewardView>> views, Engine::SceneObject& parent,
                          const std::function<RewardTarget*(const RewardInfo&)>& targetOf) const;

private:
    Engine::Tween FlyAsItIs(RewardView& view, RewardTarget& target, bool isLast, float delay) const;
    Engine::Tween FlyAsCoins(RewardView& view, Engine::SceneObject& parent, RewardTarget& target, bool isLast) const;
};

} // namespace Dodi
