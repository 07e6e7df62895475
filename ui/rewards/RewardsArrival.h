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

/// How rewards come, and the chest in which they may be. What is in a chest always comes out of it.
class RewardsArrival {
public:
    struct Timings {
        // What does not come out of a chest bounces.
        float appearBounceDuration = 0.5f;
        Base::Curve appearBounceXCurve = EaseCurve("OutBack"), appearBounceYCurve = EaseCurve("OutBack");
        float startShowExplode = 0.3f;      // after which each sparkles
        float burstOnWay = 0;               // the same for those that fly in, from when they start
        float firstRewardDelay = 0;         // of those without a chest
        float chestRewardsInterval = 0.05f; // one after the other
        void Describe(Base::Fields& f);
    };
    void Describe(Base::Fields& f);

    /// In seconds, of what flies or pops up.
    float Duration() const { return flyDelay + flyDuration; }
    bool ShinesChest() const { return chestShinesOnWay; }
    Engine::Tween BringChest(const RewardsChest& chest, const PaidRewards& paid, const Timings& timings) const;
    /// They stand behind each other at first: in their chest, or where one would be.
    bool IsFromOnePlace(const PaidRewards& paid) const { return !paid.chest.empty() || arrival != Way::Bounces; }
    /// One after the other.
    Engine::Sequence BringRewards(std::span<const Engine::Ref<RewardView>> views, const PaidRewards& paid,
                                  Base::Vector3 chestPlace, const Timings& timings) const;

private:
    enum class Way : std::uint8_t {
        Bounces,
        Springs,      // up where a chest would be, and from there to their places
        AsFromAChest, // that nobody sees
    };
    friend ENUM_NAMES(Way, Bounces, Springs, AsFromAChest);

    bool Springs(const PaidRewards& paid) const { return paid.chest.empty() && arrival == Way::Springs; }
    static Engine::Tween Bounce(Engine::SceneObject& object, const Timings& timings);
    Engine::Tween FlyToPlace(Engine::SceneObject& object, const PaidRewards& paid, const Timings& timings) const;
    Engine::Tween Arrive(Engine::SceneObject& view, const PaidRewards& paid, Base::Vector3 chestPlace,
                         const Timings& timings) const;

    Way arrival = Way::Bounces;
    Engine::Ref<Engine::SceneObject> flyPoint; // on the way of what flies in
    float flyDelay = 0.05f;                    // on the button from which it comes
    float flyDuration = 0.5f;
    Base::Curve chestFlightScaleCurve = Base::Curve::Linear(), chestFlightMoveCurve = Base::Curve::Linear();
    bool bouncesOnWay = false;     // what flies in; else it only grows
    bool chestShinesOnWay = false; // else it is dark until it stands there
    std::string fromChestEffect;   // when one begins to come out of it; empty for none
};

} // namespace Dodi
