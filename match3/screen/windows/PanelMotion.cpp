/*
 * Computes where panels go when they leave the screen and come back, and steps a displayed number
 * towards its target. The fall and drop functions read the panel's anchored position when called
 * and treat it as the resting place, so they must not start while another movement has displaced
 * the panel. PanelSlide instead remembers the resting place at its first movement and measures
 * later slides from it. While panels fall in, out or drop, a CanvasGroup on them holds back
 * touches.
 */
#include "match3/screen/windows/PanelMotion.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Build.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiMoves.h"

namespace Puzzle::Match3 {

void PanelSlide::Describe(Base::Fields& f) { FIELDS(f, hiddenOffset, movement); }

void PanelSlide::SlideTo(Engine::SceneObject& panel, Base::Vector2 offset) {
    Engine::RectTransform& rectangle = *panel.Rectangle();
    // Stored once: a later call can come in the middle of a slide, when the anchored position is
    // no longer the usual one.
    if (!usualPosition) usualPosition = rectangle.AnchoredPosition();
    // Reset() finds the tween by this tag.
    movement.Run(Engine::MoveAnchoredTo(rectangle, *usualPosition + offset, movement.duration)).SetTag(panel);
}

void PanelSlide::Reset(Engine::SceneObject& panel) const {
    // A tween still running would overwrite the position set below, so it has to be completed
    // first.
    Engine::App().tweens.CompleteAll(panel);
    if (usualPosition) panel.Rectangle()->SetAnchoredPosition(*usualPosition);
}

namespace {

constexpr float FallTime = 0.4f; // seconds

/// Returns the offset that moves a panel just out of the screen, with parts that stick out of it by up to half its
/// height.
Base::Vector2 OffscreenOffset(const Engine::SceneObject& panel, bool isUp) {
    const Engine::RectTransform& rectangle = *panel.Rectangle();
    const Base::Rect rect = rectangle.OwnRect(), screen = rectangle.ParentRectangle()->OwnRect();
    const float position = panel.LocalPosition().y, overhang = rect.height / 2;
    // Example: screen from -500 to 500, panel at 0 with a rect from -100 to 100. Up gives 500 - 0
    // + 100 + 100 = 700, which leaves the lower edge 100 above the screen; down gives -700.
    return {0, isUp ? screen.Max().y - position - rect.y + overhang : screen.y - position - rect.Max().y - overhang};
}

/// Moves a panel. Until it has arrived, nothing on it can be pressed: the player may still be tapping the board, or has
/// already chosen what happens next.
Engine::Tween FallTo(Engine::SceneObject& panel, Base::Vector2 position) {
    const Engine::Ref group(&panel.GetOrAdd<Engine::CanvasGroup>());
    return Engine::MoveAnchoredTo(*panel.Rectangle(), position, FallTime)
        .OnStart([group] { group->takesTouches = false; })
        .OnEnd([group] {
            if (group) group->takesTouches = true;
        });
}

} // namespace

Engine::Tween FallIn(Engine::SceneObject& panel) {
    const Base::Vector2 position = panel.Rectangle()->AnchoredPosition();
    // The offset depends on where the panel is now, so it is computed before the panel moves.
    panel.Rectangle()->SetAnchoredPosition(position + OffscreenOffset(panel, true));
    return FallTo(panel, position).SetEase(Engine::Ease::OutBack);
}

Engine::Tween FallOut(Engine::SceneObject& panel) {
    const Base::Vector2 position = panel.Rectangle()->AnchoredPosition();
    return FallTo(panel, position + OffscreenOffset(panel, false)).SetEase(Engine::Ease::InBack);
}

Engine::Sequence DropIn(Engine::SceneObject& panel, float delay) {
    constexpr float seconds = 0.21f, bounce = 40, lookingSeconds = 0.5f;
    Engine::RectTransform& rectangle = *panel.Rectangle();
    const Base::Vector2 position = rectangle.AnchoredPosition();
    rectangle.SetAnchoredPosition(position + OffscreenOffset(panel, true));
    Engine::Sequence sequence = Engine::NewSequence();
    sequence.AppendPause(delay);
    // Falls 40 units too far, then rises to the resting place, so the landing is complete 0.42
    // seconds after the delay.
    sequence.Append(
        Engine::MoveAnchoredTo(rectangle, position - Base::Vector2(0, bounce), seconds).SetEase(Engine::Ease::InSine));
    sequence.Append(Engine::MoveAnchoredTo(rectangle, position, seconds).SetEase(Engine::Ease::OutCirc));
    if (panel.ChildCount() == 0) return sequence;
    const Engine::Ref group(&panel.GetOrAdd<Engine::CanvasGroup>());
    // Set here and not in the sequence, so that touches are blocked during the delay, too.
    group->takesTouches = false;
    const Engine::Ref shield(&Engine::AddChild<Engine::TouchArea>(panel, "Shield", rectangle.Size()));
    sequence.Append([group] { group->takesTouches = true; });
    sequence.AppendPause(lookingSeconds);
    sequence.OnEnd([group, shield] {
        if (group) group->takesTouches = true;
        if (shield) shield->Object().Destroy();
    });
    return sequence;
}

// At most one step per call. With a step of 50 ms, shown 3 and target 5, a tick of 16 ms after
// Set() returns 4 and leaves 34 ms until 5.
std::optional<int> RisingNumber::Tick(DeltaTime dTime) {
    if (shownValue == target) {
        isRising = false;
        return std::nullopt;
    }
    isRising = shownValue && target > *shownValue;
    if (!isRising) {
        shownValue = target;
        return shownValue;
    }
    untilNext = untilNext - dTime;
    if (untilNext > DeltaTime::Zero) return std::nullopt;
    // Added, not assigned: time beyond the step counts towards the next one.
    untilNext = untilNext + DeltaTime(stepMs);
    return ++*shownValue;
}

} // namespace Puzzle::Match3
