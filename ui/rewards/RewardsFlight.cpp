/*
 * Builds one sequence in which the rewards leave their places and reach their targets. Send()
 * first pairs each view with a target, then chooses its way: it flies as a whole, bursts into
 * several coins, or just swells and shrinks where it is. The target hears of a reward through
 * Receive(), called by the landing callbacks, once for a whole reward and once per portion for
 * coins. These callbacks run later than Send(), so they hold references that they check first.
 */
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

Engine::Sequence RewardsFlight::Send(std::span<const Engine::Ref<RewardView>> views, Engine::SceneObject& parent,
                                     const std::function<RewardTarget*(const RewardInfo&)>& targetOf) const {
    std::vector<std::pair<RewardView*, RewardTarget*>> flights;
    // All targets are looked up before any flight is built, because finding the last reward for
    // each target needs the complete list.
    for (const auto& view : views) flights.emplace_back(view.Get(), targetOf(view->Reward()));
    if (lastFliesFirst) std::ranges::reverse(flights);
    Engine::Sequence flight = Engine::NewSequence();
    for (auto current = flights.begin(); current != flights.end(); ++current) {
        const auto [view, target] = *current;
        const bool isMoney = view->Reward().IsHardCurrency() && currencyInterval >= 0;
        // The place in the order is multiplied by the reward's own interval, not added up: with
        // 0.1 for coins and 0.35 for others, the third reward starts at 0.2 if it is coins and at
        // 0.7 if not.
        const float delay = static_cast<float>(current - flights.begin()) *
                            (isMoney ? currencyInterval : chestRewardsFlyToTargetInterval);
        // Last means that no later flight has the same target, so each target gets its own finale.
        // The list must already be in flight order here.
        const bool isLast = hasFinale && std::none_of(current + 1, flights.end(),
                                                      [&](auto& next) { return next.second == current->second; });
        const bool bursts = view->Reward().IsHardCurrency() && (!onlyPilesBurst || view->HasOwnPicture());
        if (target && !bursts && !rewardFlight.empty()) {
            flight.Insert(0, FlyAsItIs(*view, *target, isLast, delay));
            continue;
        }
        // LayOut() leaves views at scale zero. Coins that were never enlarged skip the swelling
        // and burst at once, without its 0.35 seconds by default.
        const bool isSeen = view->Object().LocalScale() != Vector3::Zero;
        if (isSeen) {
            flight.Insert(delay, Engine::ScaleTo(view->Object(), Vector3::One * 1.2f, currencySwells));
            // Coins must not become tiny long before smaller ones burst out of them
            flight.Insert(delay + currencySwells,
                          Engine::ScaleTo(view->Object(), Vector3::Zero, currencyShrinks)
                              .SetEase(target && bursts ? Engine::Ease::InQuad : Engine::Ease::OutQuad));
        }
        if (target && bursts)
            flight.Insert(isSeen ? delay + currencySwells + currencyShrinks : delay,
                          FlyAsCoins(*view, parent, *target, isLast));
    }
    // If nothing has a target, there is no landing to look at and no pause.
    if (std::ranges::any_of(flights, [](auto& current) { return current.second != nullptr; }))
        flight.AppendPause(endPause);
    return flight;
}

Engine::Tween RewardsFlight::FlyAsItIs(RewardView& view, RewardTarget& target, bool isLast, float delay) const {
    const RewardInfo& reward = view.Reward();
    const bool isLives = reward.Type == "Lives" && !livesFlight.empty();
    const auto onLanded = [target = Engine::Ref(&target), reward, isLast, object = Engine::Ref(&view.Object()),
                           greeting = greeting] {
        if (object) object->SetActive(false);
        if (target) target->Receive(reward, isLast, greeting);
    };
    Engine::Sequence sequence = Engine::NewSequence();
    if (iconTrailFx)
        sequence.Insert(delay, [trail = iconTrailFx, object = Engine::Ref(&view.Object())] {
            if (object) Engine::Copy(*trail, object.Get()).SetAsFirstSibling();
        });
    sequence.Insert(delay, view.HideGlow()); // the glow disappears during the flight
    const std::string& flightConfig = isLives ? livesFlight : rewardFlight;
    // Inserted at 0 because FlyTo() gets the delay itself; inserting at the delay would count it
    // twice.
    return sequence.Insert(0, FlyTo(view.Object(), target.Object(), flightConfig, delay).OnComplete(onLanded));
}

/// Lets a sum fly as several coins, so many that they can still be seen.
Engine::Tween RewardsFlight::FlyAsCoins(RewardView& view, Engine::SceneObject& parent, RewardTarget& target,
                                        bool isLast) const {
    // The count of coins still in the air lives in the callback, hence mutable. An amount of 100
    // landing as 40, 40 and 20 leaves 60, 20 and 0, so only the third portion can be the last.
    const auto onLanded = [target = Engine::Ref(&target), reward = view.Reward(), isLast,
                           remaining = view.Reward().Amount](int portion) mutable {
        remaining -= portion;
        if (target) target->Receive({reward.Type, reward.Subtype, portion}, isLast && remaining <= 0);
    };
    return Fly(parent, {.trajectory = currencyFlight,
                        .sprite = FindRewardSprite(view.Reward()),
                        .from = view.Object().Position(),
                        .to = &target.Object(),
                        .amount = view.Reward().Amount,
                        .onLanded = onLanded});
}

} // namespace Dodi
