#pragma once

#include "base/Fields.h"
#include "engine/motion/Tween.h"
#include "engine/scene/SceneObject.h"
#include "ui/rewards/RewardView.h"

#include <span>

namespace Dodi {

/// How rewards leave for where the player will find them.
struct RewardsFlight {
    float chestRewardsFlyToTargetInterval = 0.35f; // between two that leave
    float currencyInterval = -1;                   // between two that are money; below 0 the same
    std::string rewardFlight = "flights/Reward";   // empty: they shrink away where they are
    std::string currencyFlight = "flights/Coins";
    std::string livesFlight;                              // the same as others, where it says nothing
    float currencySwells = 0.1f, currencyShrinks = 0.25f; // before its coins leave
    bool onlyPilesBurst = false; // coins that don't have a picture of their own fly as they are
    bool lastFliesFirst = false;
    bool hasFinale = true;                        // what the last one brings is greeted more than the others
    float endPause = 0.5f;                        // after the last landing: what comes next would cover that
    Engine::Ref<Engine::SceneObject> iconTrailFx; // behind what flies; may be missing
    RewardGreeting greeting;                      // its fields stand among these

    void Describe(Base::Fields& f);

    /// Over all that is in `over`. The target of one is null when the player doesn't see where it goes.
    Engine::Sequence Send(std::span<const Engine::Ref<RewardView>> views, Engine::SceneObject& over,
                          const std::function<RewardTarget*(const RewardInfo&)>& targetOf) const;

private:
    Engine::Tween FlyAsItIs(RewardView& view, RewardTarget& target, bool isLast, float at) const;
    Engine::Tween FlyAsCoins(RewardView& view, Engine::SceneObject& over, RewardTarget& target, bool isLast) const;
};

} // namespace Dodi
