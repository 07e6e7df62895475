#pragma once

#include "base/Curve.h"
#include "base/EnumNames.h"
#include "engine/motion/Tween.h"
#include "engine/scene/SceneObject.h"
#include "ui/rewards/PaidRewards.h"
#include "ui/rewards/RewardView.h"
#include "widgets/TweenConfig.h"

#include <span>

namespace Dodi {

class RewardsChest;

/// How rewards, or the chest that contains them, appear in a RewardsWindow. Rewards in a chest always come out of it.
class RewardsArrival {
public:
    struct Timings {
        // For rewards that don't come out of a chest.
        float appearBounceDuration = 0.5f;
        Base::Curve appearBounceXCurve = EaseCurve("OutBack"), appearBounceYCurve = EaseCurve("OutBack");
        float startShowExplode = 0.3f;      // seconds until each sparkles
        float burstOnWay = 0;               // the same for rewards that fly in, from the start of their flight
        float firstRewardDelay = 0;         // if there is no chest
        float chestRewardsInterval = 0.05f; // between two rewards
        void Describe(Base::Fields& f);
    };
    void Describe(Base::Fields& f);

    /// Returns the seconds in which a chest or a reward flies in, or pops up.
    float Duration() const { return flyDelay + flyDuration; }
    bool GlowsDuringFlight() const { return chestShinesOnWay; }
    Engine::Tween AnimateChest(const RewardsChest& chest, const PaidRewards& paid, const Timings& timings) const;
    /// Returns true if all rewards begin at one place: in their chest, or where one would be.
    bool IsFromOnePlace(const PaidRewards& paid) const { return !paid.chest.empty() || arrival != Style::Bounces; }
    /// Lets the rewards appear one after the other. With Style::Springs, all pop up together, and then move to their
    /// places one after the other.
    Engine::Sequence AnimateRewards(std::span<const Engine::Ref<RewardView>> views, const PaidRewards& paid,
                                    Base::Vector3 chestPlace, const Timings& timings) const;

private:
    enum class Style : std::uint8_t {
        Bounces,
        Springs,      // pop up where a chest would be, and move to their places from there
        AsFromAChest, // although there is none
    };
    friend ENUM_NAMES(Style, Bounces, Springs, AsFromAChest);

    bool Springs(const PaidRewards& paid) const { return paid.chest.empty() && arrival == Style::Springs; }
    static Engine::Tween Bounce(Engine::SceneObject& object, const Timings& timings);
    Engine::Tween FlyToPlace(Engine::SceneObject& object, const PaidRewards& paid, const Timings& timings) const;
    Engine::Tween AnimateReward(Engine::SceneObject& view, const PaidRewards& paid, Base::Vector3 chestPlace,
                                const Timings& timings) const;

    Style arrival = Style::Bounces;
    Engine::Ref<Engine::SceneObject> flyPoint; // flights lead through this point
    float flyDelay = 0.05f;                    // seconds until a chest or a reward starts to fly
    float flyDuration = 0.5f;
    Base::Curve chestFlightScaleCurve = Base::Curve::Linear(), chestFlightMoveCurve = Base::Curve::Linear();
    bool bouncesOnWay = false;     // what flies in bounces; otherwise it only grows
    bool chestShinesOnWay = false; // otherwise it has no light until it has landed
    std::string fromChestEffect;   // for each reward that comes out of the chest; empty = none
};

} // namespace Dodi
