#include "features/offers/OffersQueue.h"

#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "features/offers/OffersFlowConfig.h"

#include <algorithm>

namespace Dodi {

using Base::Vector3;
using Engine::Ease;

void OffersScreenItemsQueue::Describe(Base::Fields& f) { FIELDS(f, kind, unlockAllItems, places, colors); }

std::shared_ptr<Engine::Sprite> OffersScreenItemsQueue::ColorOf(std::size_t place) const {
    return colors.empty() ? nullptr : colors[std::min(place, colors.size() - 1)];
}

void OffersScreenItemsQueue::Initialize(const OfferCard& itemTemplate) {
    switching.Kill();
    cards.clear();
    while (Object().ChildCount()) Object().Child(0).DestroyNow();
    for (std::size_t i = 0; i < places.size(); ++i) {
        auto& card = Engine::Copy(itemTemplate, &Object());
        cards.emplace_back(&card);
        Put(card, i);
    }
}

void OffersScreenItemsQueue::Put(OfferCard& card, std::size_t place) const {
    const bool isSpare = kind != Kind::Any && place + 1 == places.size();
    card.Object().SetLocalPosition({places[place].x, places[place].y, 0});
    card.Object().SetLocalScale(isSpare ? Vector3::Zero : Vector3::One);
    if (const auto color = ColorOf(place)) card.SetBackground(color);
    const bool isOpen = place == 0 || kind == Kind::Any || unlockAllItems;
    isOpen ? card.BuyButton().HideLock() : card.BuyButton().ShowLock();
}

Engine::Sequence OffersScreenItemsQueue::Switch(OfferCard& bought, std::function<void()> cleared) {
    const auto& flow = OffersFlowConfig::Instance();
    Engine::Sequence all = switching = Engine::NewSequence();
    all.TieTo(Object());
    all.Insert(0, bought.BuyButton().SwitchToCheckMarkState(flow.buyButtonToCheckMarkDuration));
    if (kind == Kind::Any) {
        bought.ClearRewards(); // the card stays in its place
        return all.Insert(0, std::move(cleared));
    }
    all.Insert(0, bought.ShowUpRewards(flow.rewardsShowUpDuration));
    const auto rewardsUpAt = static_cast<float>(all.Duration());
    all.Insert(rewardsUpAt, bought.FlyUpRewards(flow.rewardsFlyUpDuration));
    all.Insert(flow.itemScaleDownDelay, Engine::ScaleTo(bought.Object(), Vector3::Zero, flow.itemScaleUpDownDuration));
    all.Append(std::move(cleared));
    const auto place = std::ranges::find(cards, &bought, [](auto& card) { return card.Get(); });
    std::rotate(place, place + 1, cards.end());
    kind == Kind::Linear ? MoveUp(all, rewardsUpAt) : MoveAlong(all);
    all.Append([this, &bought] { Put(bought, places.size() - 1); });
    bought.Clear();
    return all;
}

static Engine::Tween MoveTo(const OfferCard& card, Base::Vector2 place, float seconds) {
    return Engine::MoveLocalTo(card.Object(), {place.x, place.y, 0}, seconds).SetEase({Ease::OutBack, 0.5f});
}

void OffersScreenItemsQueue::MoveUp(Engine::Sequence& all, float rewardsUpAt) {
    const auto& flow = OffersFlowConfig::Instance();
    for (std::size_t i = 0; i + 1 < cards.size(); ++i) {
        OfferCard& card = *cards[i];
        all.Insert(i == 0 ? rewardsUpAt : flow.itemShiftDelay, [&card, color = ColorOf(i), &flow] {
            if (color) card.SetBackground(color, flow.itemColorChangeDuration);
        });
        all.Insert(flow.itemShiftDelay, MoveTo(card, places[i], flow.itemShiftDuration));
        if (i == 0) all.Insert(rewardsUpAt, card.BuyButton().Unlock(flow.buyButtonLockHideDelay));
        if (i + 2 == cards.size())
            all.Insert(flow.itemShiftDelay, Engine::ScaleTo(card.Object(), Vector3::One, flow.itemScaleUpDownDuration));
    }
}

/// Moves the cards of a snake. The first one has already covered a part of its way when the movement begins.
void OffersScreenItemsQueue::MoveAlong(Engine::Sequence& all) {
    const auto& flow = OffersFlowConfig::Instance();
    const float step = flow.itemShiftDurationSnake, overlap = flow.itemShiftPrependPowerSnake;
    const std::size_t fresh = cards.size() - 2; // index of the spare card, which becomes visible now
    const float unlocksAt = step * std::max(2 - 3 * overlap, 0.0f);
    Engine::Sequence shift = Engine::NewSequence();
    float at = 0;
    for (std::size_t i = 0; i <= fresh; ++i) {
        OfferCard& card = *cards[i];
        // The spare card starts together with the last of the others; if there are only two others, when the lock
        // breaks.
        if (i < fresh) at = step * (static_cast<float>(i) * (1 - overlap) - overlap);
        if (i == fresh && i == 2) at = unlocksAt;
        // Fast at first.
        shift.Insert(at, Engine::NewSequence().Append(MoveTo(card, places[i], step)).SetEase(Ease::OutSine));
        if (i == fresh) shift.Insert(at, Engine::ScaleTo(card.Object(), Vector3::One, step).SetEase(Ease::OutQuad));
    }
    shift.Insert(unlocksAt, cards.front()->BuyButton().Unlock(flow.buyButtonLockHideDelay));
    all.Insert(flow.itemShiftDelaySnake, shift);
}

} // namespace Dodi
