/*
 * Shows a number with an icon, and animates both the number's changes and the counter's place.
 * ShowCount() compares the new number with the old one and picks the animation; flights change the
 * number portion by portion. For slides, the place is split into a resting position and an offset:
 * the tweens change the offset, and UpdatePosition() adds the two. A counter that covers another
 * one takes its resting position and size from there.
 */
#include "widgets/Counter.h"

#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Scenes.h"
#include "engine/sound/Haptics.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "widgets/Effects.h"
#include "widgets/Flights.h"

#include <utility>

namespace Dodi {

using Base::Vector3;
using Engine::Ease;

void MetaScreenStatisticsContainer::Describe(Base::Fields& f) {
    f("mainStatValue", mainStatValue, {.child = "Text"});
    FIELDS(f, secondaryStatValue);
    f("iconContainer", iconContainer, {.child = "Icon"});
    FIELDS(f, button, countFx, hidePosition, bouncePower, appearDuration, coversOther);
}

const std::string& MetaScreenStatisticsContainer::MainText() const { return mainStatValue->GetText(); }

void MetaScreenStatisticsContainer::SetData(const std::string& mainStat, const std::string& secondaryStat) {
    mainStatValue->SetText(mainStat);
    if (secondaryStatValue && !secondaryStat.empty()) secondaryStatValue->SetText(secondaryStat);
}

void MetaScreenStatisticsContainer::ShowCount(int newCount) {
    // The first number, and one from SetCount(), finds -1 here and is shown without a punch. With
    // 5 shown, 8 is a gain, 3 is a loss, and another 5 changes nothing.
    const int previous = std::exchange(count, newCount);
    const std::string text = std::to_string(count);
    if (previous == Unknown)
        SetData(text);
    else if (count > previous)
        AddStat(text);
    else if (count < previous)
        SubtractStat(text);
}

std::shared_ptr<Engine::Sprite> MetaScreenStatisticsContainer::Picture() const {
    // Inactive images count too, so a hidden icon still gives its picture for flights and for the
    // comparison in Enabled().
    const auto* image = iconContainer->GetBelow<Engine::Image>(Engine::Inactive::Too);
    return image ? image->GetSprite() : nullptr;
}

Engine::Sequence MetaScreenStatisticsContainer::Receive(Engine::SceneObject& parent, const std::string& trajectory,
                                                        Vector3 from, int amount, float delay) {
    // Added at once and taken off as the portions land. With 10 shown and 5 flying in portions of
    // 1, 1 and 3, the counter shows 11, 12 and 15 while inFlight goes to 4, 3 and 0.
    inFlight += amount;
    return Fly(parent, {.trajectory = trajectory,
                        .sprite = Picture(),
                        .from = from,
                        .to = iconContainer,
                        .amount = amount,
                        .delay = delay,
                        .onLanded = [counter = Engine::Ref(this)](int portion) {
                            // The counter can be destroyed while the pictures fly; the portion is
                            // then dropped.
                            if (!counter) return;
                            counter->inFlight -= portion;
                            counter->ShowCount(counter->count + portion);
                        }});
}

Engine::Sequence MetaScreenStatisticsContainer::Pay(Engine::SceneObject& parent, const std::string& trajectory,
                                                    Engine::SceneObject& to, int amount,
                                                    std::function<void(int)> landed) {
    return Fly(parent, {.trajectory = trajectory,
                        .sprite = Picture(),
                        .from = iconContainer->Position(),
                        .to = &to,
                        .amount = amount,
                        .onLanded = std::move(landed),
                        .onDeparted =
                            [counter = Engine::Ref(this)](int portion) {
                                if (!counter) return;
                                // Changes the number without ShowCount(), which would play the
                                // animation of a loss for each portion that leaves.
                                counter->count -= portion;
                                counter->AddStat(std::to_string(counter->count), true);
                            },
                        .isPaid = true});
}

void MetaScreenStatisticsContainer::AddStat(const std::string& mainStat, bool isDecrease) {
    if (!isDecrease) PlayEffect(countFx, *iconContainer);
    SetData(mainStat);
    // A gain shrinks the counter to 0.9 of its size for a moment, while a loss lets it grow to
    // 1.1.
    Punch(0.9f);
}

void MetaScreenStatisticsContainer::SubtractStat(const std::string& mainStat) {
    SetData(mainStat);
    Punch(1.1f);
}

void MetaScreenStatisticsContainer::Punch(float scale) {
    Engine::App().tweens.CompleteAll(Object()); // restores the size after an earlier punch
    // Must be read after the earlier punch is completed: it is the size to return to, and one
    // taken in mid-punch would stay for good.
    const Vector3 size = Object().LocalScale();
    Engine::NewSequence()
        .Append(Engine::ScaleTo(Object(), size * scale, AnimationSpeed).SetEase(Ease::InSine))
        .Append(Engine::ScaleTo(Object(), size, AnimationSpeed).SetEase(Ease::InSine))
        .TieTo(Object())
        .SetTag(Object());
    Engine::App().haptics.Play(Engine::Haptic::Medium);
}

// --- counters of windows

void MetaScreenStatisticsContainer::Enabled() {
    if (!coversOther) return;
    covered = {};
    for (auto* counter : Engine::App().scenes.FindAll<MetaScreenStatisticsContainer>()) {
        const auto* canvas = counter->Object().GetAbove<Engine::Canvas>();
        const bool isDrawn = canvas && canvas->IsShown(); // tabs beside the screen are active, but not drawn
        // Counters that cover others are left out, which also keeps this one from finding itself.
        // If several fit, the last one found is used.
        if (isDrawn && !counter->coversOther && counter->Picture() == Picture()) covered = counter;
    }
    if (covered) UpdatePosition();
}

/// Called in each frame while this counter covers another one, which may move, or change its size with the screen.
void MetaScreenStatisticsContainer::UpdatePosition() {
    // Taken before the first offset is applied. Later calls keep it, because the current position
    // then contains the offset already.
    if (!restPosition) restPosition = Object().LocalPosition();
    if (covered) {
        const Engine::SceneObject& coveredObject = covered->Object();
        restPosition = Object().Parent()->WorldToLocal(PositionToCover(Object(), coveredObject));
        Object().Rectangle()->SetSize(coveredObject.Rectangle()->OwnRect().Size());
    }
    Object().SetLocalPosition(*restPosition + offset);
    // Without an offset the object stands at its resting position. Forgetting the value lets the
    // next slide start from wherever the object has been moved since.
    if (offset == Vector3::Zero) restPosition.reset();
}

Engine::Tween MetaScreenStatisticsContainer::SlideTo(Vector3 newOffset, float seconds) {
    const auto move = [](auto& counter, Vector3 value) {
        counter.offset = value;
        counter.UpdatePosition();
    };
    return Engine::Animate(
        *this, [](auto& counter) { return counter.offset; }, move, newOffset, seconds);
}

void MetaScreenStatisticsContainer::HideAbove() {
    offset = {0, hidePosition};
    UpdatePosition();
    Object().SetActive(false);
}

Engine::Tween MetaScreenStatisticsContainer::Appear() {
    Object().SetActive(true);
    // With the default values, a counter hidden by HideAbove() drops from 100 above its place to
    // 10 below it in 0.27 seconds, and rises to its place in the last 0.03.
    return Engine::NewSequence()
        .Append(SlideTo({0, -bouncePower}, 0.9f * appearDuration).SetEase(Ease::OutQuad))
        .Append(SlideTo({}, 0.1f * appearDuration))
        .TieTo(Object(), Engine::WhenGone::CompleteWhenNotLive);
}

Engine::Tween MetaScreenStatisticsContainer::Disappear() {
    // The way of Appear() backwards: a small dip, then up. The object is switched off as the last
    // step, so that the slide can be seen to its end.
    return Engine::NewSequence()
        .Append(SlideTo({0, -bouncePower}, 0.1f * appearDuration))
        .Append(SlideTo({0, hidePosition}, 0.9f * appearDuration))
        .Append([this] { Object().SetActive(false); })
        .TieTo(Object(), Engine::WhenGone::CompleteWhenNotLive);
}

Engine::Tween MetaScreenStatisticsContainer::SlideInFromLeft(float widths, float seconds) {
    // Set before the tween is made, because that starts from the current offset. With 1.5 widths
    // and a counter 200 wide, it begins 300 units to the left.
    offset = {-widths * Object().Rectangle()->OwnRect().width, 0};
    UpdatePosition();
    return SlideTo({}, seconds).SetEase(Ease::OutBack);
}

Engine::Tween MetaScreenStatisticsContainer::SlideOutToLeft(float widths, float seconds) {
    // The counter stays active at its offset, unlike after Disappear().
    return SlideTo({-widths * Object().Rectangle()->OwnRect().width, 0}, seconds).SetEase(Ease::OutBack);
}

} // namespace Dodi
