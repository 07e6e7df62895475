#include "ui/rewards/RewardsFlight.h"

#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/ui/Image.h"
#include "widgets/Flights.h"

#include <algorithm>

namespace Dodi {

using Base::Vector3;

void RewardsFlight::Describe(Base::Fields& f) {
    FIELDS(f, chestRewardsFlyToTargetInterval, currencyInterval, rewardFlight, currencyFlight, livesFlight,
           currencySwells, currencyShrinks, onlyPilesBurst, lastFliesFirst, hasFinale, endPause, iconTrailFx);
    greeting.Describe(f);
}

Engine::Sequence RewardsFlight::Send(std::span<const Engine::Ref<RewardView>> views, Engine::SceneObject& over,
                                     const std::function<RewardTarget*(const RewardInfo&)>& targetOf) const {
    std::vector<std::pair<RewardView*, RewardTarget*>> leaving;
    for (const auto& view : views) leaving.emplace_back(view.Get(), targetOf(view->Reward()));
    if (lastFliesFirst) std::ranges::reverse(leaving);
    Engine::Sequence flight = Engine::NewSequence();
    for (auto one = leaving.begin(); one != leaving.end(); ++one) {
        const auto [view, target] = *one;
        const bool isMoney = view->Reward().IsHardCurrency() && currencyInterval >= 0;
        const float at =
            static_cast<float>(one - leaving.begin()) * (isMoney ? currencyInterval : chestRewardsFlyToTargetInterval);
        const bool isLast =
            hasFinale && std::none_of(one + 1, leaving.end(), [&](auto& next) { return next.second == one->second; });
        const bool bursts = view->Reward().IsHardCurrency() && (!onlyPilesBurst || view->HasOwnPicture());
        if (target && !bursts && !rewardFlight.empty()) {
            flight.Insert(0, FlyAsItIs(*view, *target, isLast, at));
            continue;
        }
        const bool isSeen = view->Object().LocalScale() != Vector3::Zero;
        if (isSeen) {
            flight.Insert(at, Engine::ScaleTo(view->Object(), Vector3::One * 1.2f, currencySwells));
            flight.Insert(at + currencySwells, Engine::ScaleTo(view->Object(), Vector3::Zero, currencyShrinks));
        }
        if (target && bursts)
            flight.Insert(isSeen ? at + currencySwells + currencyShrinks : at,
                          FlyAsCoins(*view, over, *target, isLast));
    }
    if (std::ranges::any_of(leaving, [](auto& one) { return one.second != nullptr; })) flight.AppendPause(endPause);
    return flight;
}

Engine::Tween RewardsFlight::FlyAsItIs(RewardView& view, RewardTarget& target, bool isLast, float at) const {
    const RewardInfo& reward = view.Reward();
    const bool isLives = reward.Type == "Lives" && !livesFlight.empty();
    const auto arrived = [target = Engine::Ref(&target), reward, isLast, own = Engine::Ref(&view.Object()),
                          greeting = greeting] {
        if (own) own->SetActive(false);
        if (target) target->Receive(reward, isLast, greeting);
    };
    Engine::Sequence way = Engine::NewSequence();
    if (iconTrailFx)
        way.Insert(at, [trail = iconTrailFx, own = Engine::Ref(&view.Object())] {
            if (own) Engine::Copy(*trail, own.Get()).SetAsFirstSibling();
        });
    way.Insert(at, view.HideGlow()); // the glow disappears during the flight
    const std::string& look = isLives ? livesFlight : rewardFlight;
    return way.Insert(0, FlyTo(view.Object(), target.Object(), look, at).OnComplete(arrived));
}

/// Lets a sum fly as several coins, so many that they can still be seen.
Engine::Tween RewardsFlight::FlyAsCoins(RewardView& view, Engine::SceneObject& over, RewardTarget& target,
                                        bool isLast) const {
    const auto arrived = [target = Engine::Ref(&target), reward = view.Reward(), isLast,
                          left = view.Reward().Amount](int portion) mutable {
        left -= portion;
        if (target) target->Receive({reward.Type, reward.Subtype, portion}, isLast && left <= 0);
    };
    return Fly(over, {.look = currencyFlight,
                      .what = UsualPicture(view.Reward()),
                      .from = view.Object().Position(),
                      .to = &target.Object(),
                      .amount = view.Reward().Amount,
                      .landed = arrived});
}

} // namespace Dodi
