/*
 * Lays out the cards of an offer on fixed places and animates what happens when one of them is
 * bought. The order of the cards is the order of the places: cards[i] stands, or is about to
 * arrive, at places[i]. Unless the kind is Any, the last place holds a spare card of zero scale,
 * which grows into view while the bought card shrinks and takes over as the spare. Initialize must
 * run first, since the other steps rely on one card for each place.
 */
#include "features/offers/OffersQueue.h"

#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "features/offers/OffersFlowConfig.h"

#include <algorithm>
#include <cmath>

namespace Dodi {

using Base::Vector3;
using Engine::Ease;

void OffersScreenItemsQueue::Describe(Base::Fields& f) { FIELDS(f, kind, unlockAllItems, places, colors, arrow); }

// Places beyond the list share its last background: with 3 colors, index 5 gets colors[2]. Null
// means that the card keeps the background it has.
std::shared_ptr<Engine::Sprite> OffersScreenItemsQueue::BackgroundAt(std::size_t index) const {
    return colors.empty() ? nullptr : colors[std::min(index, colors.size() - 1)];
}

void OffersScreenItemsQueue::Initialize(const OfferCard& itemTemplate) {
    // A running sequence holds references to cards, so it has to stop before they are destroyed.
    switching.Kill();
    cards.clear();
    while (Object().ChildCount()) Object().Child(0).DestroyNow();
    for (std::size_t i = 0; i < places.size(); ++i) {
        auto& card = Engine::Copy(itemTemplate, &Object());
        cards.emplace_back(&card);
        Put(card, i);
    }
    CreateArrows();
}

void OffersScreenItemsQueue::CreateArrows() {
    arrows.clear();
    for (std::size_t i = 0; arrow && i + 2 < places.size(); ++i) { // no arrow leads to the spare card
        auto& object = Engine::Copy(*arrow, &Object());
        const Base::Vector2 middle = (places[i] + places[i + 1]) / 2, step = places[i + 1] - places[i];
        object.SetLocalPosition({middle.x, middle.y, 0});
        // The angle is measured from the x axis, so the arrow's picture has to point right: a step
        // straight down turns it by -90 degrees.
        object.SetLocalEuler({0, 0, std::atan2(step.y, step.x) * Base::RadiansToDegrees});
        arrows.emplace_back(&object);
    }
}

void OffersScreenItemsQueue::ShowArrows() const {
    // Arrow i leads from card i to card i + 1, so it is hidden when that next card has no pack.
    for (std::size_t i = 0; i < arrows.size(); ++i) arrows[i]->SetActive(cards[i + 1]->Pack());
}

void OffersScreenItemsQueue::Put(OfferCard& card, std::size_t index) const {
    const bool isSpare = kind != Kind::Any && index + 1 == places.size();
    card.Object().SetLocalPosition({places[index].x, places[index].y, 0});
    card.Object().SetLocalScale(isSpare ? Vector3::Zero : Vector3::One);
    if (const auto background = BackgroundAt(index)) card.SetBackground(background);
    const bool isOpen = index == 0 || kind == Kind::Any || unlockAllItems;
    if (isOpen)
        card.BuyButton().HideLock();
    else
        card.BuyButton().ShowLock();
}

// The bought card must be one of the queue's cards. The order of the cards changes at once, while
// their movement is only scheduled in the returned sequence.
Engine::Sequence OffersScreenItemsQueue::Switch(OfferCard& bought, std::function<void()> onCleared) {
    const auto& flow = OffersFlowConfig::Instance();
    Engine::Sequence sequence = switching = Engine::NewSequence();
    sequence.TieTo(Object());
    sequence.Insert(0, bought.BuyButton().SwitchToCheckMarkState(flow.buyButtonToCheckMarkDuration));
    if (kind == Kind::Any) {
        bought.ClearRewards(); // the card stays in its place
        return sequence.Insert(0, std::move(onCleared));
    }
    sequence.Insert(0, bought.ShowUpRewards(flow.rewardsShowUpDuration));
    // The sequence is now as long as the longer of the two animations: with 0.3 s for the check
    // mark and 0.5 s for the rewards, the flight starts at 0.5 s.
    const auto rewardsFlyTime = static_cast<float>(sequence.Duration());
    sequence.Insert(rewardsFlyTime, bought.FlyUpRewards(flow.rewardsFlyUpDuration));
    sequence.Insert(flow.itemScaleDownDelay,
                    Engine::ScaleTo(bought.Object(), Vector3::Zero, flow.itemScaleUpDownDuration));
    // Appended before the shift is added, so it waits for the rewards and the shrinking, but not
    // for the other cards.
    sequence.Append(std::move(onCleared));
    const auto boughtCard = std::ranges::find(cards, &bought, [](auto& card) { return card.Get(); });
    // Cards A B C D become B C D A when A is bought; each card's new index is then the place it
    // has to move to.
    std::rotate(boughtCard, boughtCard + 1, cards.end());
    if (kind == Kind::Linear)
        MoveUp(sequence, rewardsFlyTime);
    else
        MoveAlong(sequence);
    // Runs after all movements, when the bought card has shrunk and can jump to the last place
    // unseen.
    sequence.Append([this, &bought] { Put(bought, places.size() - 1); });
    bought.ForgetPack();
    return sequence;
}

// OutBack carries the card slightly past its place and back. MoveAlong wraps this tween in a
// sequence to lay a second ease over it.
static Engine::Tween MoveTo(const OfferCard& card, Base::Vector2 position, float seconds) {
    return Engine::MoveLocalTo(card.Object(), {position.x, position.y, 0}, seconds).SetEase({Ease::OutBack, 0.5f});
}

void OffersScreenItemsQueue::MoveUp(Engine::Sequence& sequence, float rewardsFlyTime) {
    const auto& flow = OffersFlowConfig::Instance();
    // The last card is the bought one, which Switch puts in its place itself.
    for (std::size_t i = 0; i + 1 < cards.size(); ++i) {
        OfferCard& card = *cards[i];
        sequence.Insert(i == 0 ? rewardsFlyTime : flow.itemShiftDelay, [&card, background = BackgroundAt(i), &flow] {
            if (background) card.SetBackground(background, flow.itemColorChangeDuration);
        });
        sequence.Insert(flow.itemShiftDelay, MoveTo(card, places[i], flow.itemShiftDuration));
        if (i == 0) sequence.Insert(rewardsFlyTime, card.BuyButton().Unlock(flow.buyButtonLockHideDelay));
        // The former spare card, now second to last, grows to full size as it moves.
        if (i + 2 == cards.size())
            sequence.Insert(flow.itemShiftDelay,
                            Engine::ScaleTo(card.Object(), Vector3::One, flow.itemScaleUpDownDuration));
    }
}

/// Moves the cards of a snake. The first one has already covered a part of its way when the movement begins.
void OffersScreenItemsQueue::MoveAlong(Engine::Sequence& sequence) {
    const auto& flow = OffersFlowConfig::Instance();
    const float step = flow.itemShiftDurationSnake, overlap = flow.itemShiftPrependPowerSnake;
    const std::size_t spareIndex = cards.size() - 2; // index of the spare card, which becomes visible now
    // This is the start time that the formula below gives for index 2, but not less than 0. With a
    // step of 0.4 and an overlap of 0.25, the cards 0, 1 and 2 start at -0.1, 0.2 and 0.5, and the
    // lock breaks at 0.5.
    const float unlockTime = step * std::max(2 - 3 * overlap, 0.0f);
    Engine::Sequence shift = Engine::NewSequence();
    float startTime = 0;
    for (std::size_t i = 0; i <= spareIndex; ++i) {
        OfferCard& card = *cards[i];
        // The spare card starts together with the last of the others; if there are only two others, when the lock
        // breaks.
        if (i < spareIndex) startTime = step * (static_cast<float>(i) * (1 - overlap) - overlap);
        if (i == spareIndex && i == 2) startTime = unlockTime;
        // Fast at first.
        shift.Insert(startTime, Engine::NewSequence().Append(MoveTo(card, places[i], step)).SetEase(Ease::OutSine));
        if (i == spareIndex)
            shift.Insert(startTime, Engine::ScaleTo(card.Object(), Vector3::One, step).SetEase(Ease::OutQuad));
    }
    shift.Insert(unlockTime, cards.front()->BuyButton().Unlock(flow.buyButtonLockHideDelay));
    // All times within the shift count from this delay.
    sequence.Insert(flow.itemShiftDelaySnake, shift);
}

} // namespace Dodi
