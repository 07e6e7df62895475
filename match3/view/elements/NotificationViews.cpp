/*
 * Plays a short note on its own clock: `time` grows with each update, the curves give position and
 * scale for it, and the end of the curve `size` ends the view. While IsCounting() holds, the clock
 * can't pass `countingTime`. The duel variant advances its number first and then runs the base
 * update, so the base learns in the same frame that the counting is over.
 */
#include "match3/view/elements/NotificationViews.h"

#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"
#include "match3/rules/events/EventNotification.h"
#include "match3/view/binding/IconFactory.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/pieces/ObjectIconFactory.h"

#include <algorithm>

namespace Puzzle::Match3 {

void NotificationView::Describe(Base::Fields& f) {
    CellObjectView::Describe(f);
    FIELDS(f, body, icon, iconShadow, count, height, size, countingTime);
    f("dissolve", *dissolve);
}

void NotificationView::OnInit() {
    CellObjectView::OnInit();
    time = 0;
    isDissolving = false;
    if (const auto* gain = dynamic_cast<const EventNotificationCellObjectData*>(&Observer().GetData())) {
        auto* icons = Context().GetCustomObject<IObjectIconFactory>();
        for (const auto& renderer : {icon, iconShadow})
            if (renderer && icons && gain->EventObjectData)
                ShowIcon(*renderer, icons->ConstructIcon(*gain->EventObjectData));
        ShowCount(gain->Count);
    }
    Sorter.SetActiveOn();
    UpdateLook();
}

void NotificationView::ShowCount(int value) {
    if (count) count->SetText(std::to_string(value));
}

void NotificationView::OnUpdate(DeltaTime dTime) {
    CellObjectView::OnUpdate(dTime);
    time += dTime.FloatSeconds();
    // Holding `time` lets the rest of both curves play in full once the counting ends, however
    // long that took.
    if (IsCounting()) time = std::min(time, countingTime);
    UpdateLook();
    if (time >= size.Duration()) Finish();
}

void NotificationView::UpdateLook() {
    body->SetLocalPosition({0, height.At(time), 0});
    body->SetLocalScale(Base::Vector3::One * size.At(time));
    const float remaining = size.Duration() - time,
                dissolveSeconds = static_cast<float>(dissolve->settings.duration) / 1000;
    // The left condition is checked first, so the flag is set only when the last part begins, and
    // the animation is added once.
    if (remaining < dissolveSeconds && !std::exchange(isDissolving, true))
        Colors.AddAnimation("disappearAnimation", dissolve);
    // The number takes its colour from the same settings: with a duration of 200 ms and 0.05 s
    // left, they are read at 0.75. Before the last part the clamp gives 0.
    if (count)
        count->SetColor(
            dissolve->settings.At(std::clamp(1 - remaining / dissolveSeconds, 0.0f, 1.0f), Base::Color::White));
}

const PvpEventNotificationCellObjectData& PvpNotificationView::Points() const {
    return static_cast<const IPvpEventNotificationCellObject&>(Observer()).Data();
}

void PvpNotificationView::OnInit() {
    NotificationView::OnInit();
    countTime = countDuration = DeltaTime::Zero;
    if (Points().IsDoubleLighting) countDuration = DeltaTime(doubleLightingDelayMs);
    ShowCount(countDuration > DeltaTime::Zero ? 1 : Points().Count);
    events += static_cast<const IPvpEventNotificationCellObject&>(Observer()).CountUpdated.Subscribe([this] {
        ShowCount(Points().Count);
    });
}

bool PvpNotificationView::IsCounting() const {
    // Without a count of its own, the note waits until the element is dead, since CountUpdated may
    // still change the number.
    return countDuration > DeltaTime::Zero ? countTime < countDuration : !Observer().IsDead();
}

void PvpNotificationView::OnUpdate(DeltaTime dTime) {
    if (countTime < countDuration) {
        countTime = std::min(countTime + dTime, countDuration);
        // The number begins with 1 and grows 60 times a second. The growth is chosen for steps of 30 ms, so the number
        // is usually complete before the end.
        constexpr int StepsPerSecond = 60, PlannedStepMs = 30;
        // With 1500 ms there are 50 planned steps, so 200 points give a growth of 4. After 600 ms,
        // 36 steps have passed and the number is 1 + 36 * 4 = 145.
        const int plannedSteps = countDuration.Milliseconds() / PlannedStepMs;
        const int growth = plannedSteps ? std::max(Points().Count / plannedSteps, 1) : 1;
        const int steps = countTime.Milliseconds() * StepsPerSecond / 1000;
        const int count = std::min(1 + steps * growth, Points().Count);
        ShowCount(countTime < countDuration ? count : Points().Count); // steps may not reach the last number exactly
    }
    NotificationView::OnUpdate(dTime);
}

} // namespace Puzzle::Match3
