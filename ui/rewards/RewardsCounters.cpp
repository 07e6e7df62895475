/*
 * Keeps the window's own counters of hard currency and lives in step with the coin counter of the
 * screen below. Prepare() hides the own ones and works out the starting numbers.
 * FindOrShowTarget() then picks a receiver for a reward and brings up an own counter where the
 * screen offers none. Hide() hands the final number down before the own counters vanish; it relies
 * on coinsAtStart and coinsBelow, so Prepare() has to run first.
 */
#include "ui/rewards/RewardsCounters.h"

#include "engine/scene/SceneObject.h"
#include "ui/rewards/RewardView.h"
#include "widgets/Counter.h"

#include <algorithm>

namespace Dodi {

void RewardsCounters::Describe(Base::Fields& f) { FIELDS(f, hardCurrency, lives, coinsCounter, showsAllCoins); }

void RewardsCounters::Prepare(const PaidRewards& paid, int coinsBefore) {
    for (const auto& target : {hardCurrency, lives}) target->Counter()->HideAbove();
    // The own counter leaves out pending coins: with 500 before and 100 of them pending it starts
    // at 400, and it can't start below 0.
    coinsAtStart = std::max(coinsBefore - paid.pendingCoins, 0);
    int newCoins = 0;
    for (const RewardInfo& reward : paid.rewards)
        if (reward.IsHardCurrency()) newCoins += reward.Amount;
    hardCurrency->Counter()->SetCount(coinsAtStart + (showsAllCoins ? newCoins : 0));
    coinsBelow = RewardTarget::Find(RewardInfo::HardCurrency(1));
    if (coinsBelow) coinsBelow->ShowAtMost(coinsBefore);
}

void RewardsCounters::Appear(CoinsCounterTime time) const {
    if (coinsCounter == time) hardCurrency->Counter()->Appear();
}

void RewardsCounters::RemoveNewCoins() const {
    if (showsAllCoins) hardCurrency->Counter()->SetCount(coinsAtStart);
}

RewardTarget* RewardsCounters::FindOrShowTarget(const RewardInfo& reward) const {
    if (coinsCounter != CoinsCounterTime::IfNoneBelow && hardCurrency->Takes(reward)) return hardCurrency.Get();
    if (RewardTarget* found = RewardTarget::Find(reward)) return found;
    for (const auto& target : {hardCurrency, lives}) {
        if (!target->Takes(reward)) continue;
        target->Counter()->Appear();
        return target.Get();
    }
    return nullptr;
}

/// The covered counter gets the same number as the window's own.
Engine::Tween RewardsCounters::Hide(const PaidRewards& paid) const {
    if (coinsBelow && hardCurrency->Counter()->Object().IsActive()) {
        const int count = hardCurrency->Counter()->Count();
        // The pending coins that Prepare() took off are added again: a start of 400 and 50 landed
        // coins give 450 here and 550 below.
        if (auto* const counterBelow = coinsBelow->Counter())
            counterBelow->SetCount(count + paid.pendingCoins);
        else // the screen below counts by itself
            coinsBelow->Landed.Raise(RewardInfo::HardCurrency(count - coinsAtStart));
    }
    Engine::Tween disappearing;
    for (const auto& target : {hardCurrency, lives})
        if (target->Counter()->Object().IsActive()) disappearing = target->Counter()->Disappear();
    return disappearing;
}

} // namespace Dodi
