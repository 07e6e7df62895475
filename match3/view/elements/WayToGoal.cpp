/*
 * Takes a view to its goal through callbacks of a CollectViewComponent. MakeFlight() subscribes to
 * it and Start() launches it; SetOff() then changes the art for the flight, and Arrive() for the
 * goal. The caller owns the component, and only a plain pointer to it stays here. Arrive() is
 * subscribed only if there is an arrival clip, and it then has to finish the view itself.
 */
#include "match3/view/elements/WayToGoal.h"

#include "engine/drawing/Sprite.h"
#include "engine/scene/SceneObject.h"
#include "match3/view/elements/StateBasedCellObjectView.h"
#include "match3/view/pieces/Collecting.h"

namespace Puzzle::Match3 {

void WayToGoal::Describe(Base::Fields& f) {
    FIELDS(f, fliesToGoal, fliesAtOnce, waitsForOthers, countsAtOnce, collected, flight, flightIsSilent, flightStart,
           flightLoop, flightFx, arrival, arrived);
}

std::unique_ptr<CollectViewComponent> WayToGoal::MakeFlight() {
    const bool staysAtGoal = !arrival.clipName.empty();
    auto component = std::make_unique<CollectViewComponent>(view, /*hasOwnEnd*/ staysAtGoal, flightIsSilent);
    if (flight) component->SetCollectAnimation(&*flight);
    // Release() keeps the subscriptions for as long as `component` lives.
    component->OnCollectBefore.Subscribe([this](auto&) { SetOff(); }).Release();
    if (staysAtGoal) component->OnCollectAfter.Subscribe([this] { Arrive(); }).Release();
    collecting = component.get();
    return component;
}

bool WayToGoal::IsWanted() const { return fliesToGoal && collecting->CanCollect(); }

bool WayToGoal::Start(const std::optional<Damage>& killer) {
    if (!IsWanted()) return false;
    // Without `waitsForOthers` or a killer, null is passed, and there is no explosion to queue by.
    collecting->DoCollect(waitsForOthers && killer ? &killer->Inflictor : nullptr);
    return true;
}

void WayToGoal::OnDied() {
    if (!countsAtOnce) return;
    view.SetCounted();
    view.PlayOwn("Counted");
}

void WayToGoal::OnUncovered() {
    // A view that flies at once gets the effect from SetOff() instead.
    if (fliesToGoal && !fliesAtOnce) ShowEffect();
}

void WayToGoal::OnViewEnds() { view.Release(shownEffect); }

/// Called at the start of the flight. Shows the element again, which its last clip may have hidden.
void WayToGoal::SetOff() {
    // Has to come before the clips, because ShowOnlyBody() would end them.
    ShowCollected();
    IMeshAnimator& art = view.Art();
    if (art.Length(flightStart.clipName) > DeltaTime::Zero) art.LaunchAnimation(AnimationMode::SetTrack, flightStart);
    if (art.Length(flightLoop.clipName) > DeltaTime::Zero) art.LaunchAnimation(AnimationMode::SetNextTrack, flightLoop);
    ShowEffect();
}

/// Plays the clip `arrival`, which ends the view.
void WayToGoal::Arrive() {
    constexpr DeltaTime Pause(100);
    if (!countsAfterArrival) {
        view.SetCounted();
        view.PlayShared("CollectFinished");
    }
    view.Release(shownEffect);
    ShowArrived();
    view.Art().LaunchAnimation(AnimationMode::SetTrack, arrival);
    // The pause is added to the clip: with a duration of 400, the view finishes after 500.
    view.ActionScheduler.AddAction("collected", view.Art().DurationOf(arrival) + Pause, [this] { view.Finish(); });
}

void WayToGoal::ShowCollected() {
    view.ShowOnlyBody();
    // Comes second, because ShowOnlyBody() sets the sprite of the last grade. That one stays if
    // `collected` is empty.
    view.ShowBody(collected);
}

void WayToGoal::ShowArrived() { view.ShowBody(arrived); }

void WayToGoal::ShowEffect() {
    // OnUncovered() may have started the effect before SetOff() asks for it, and it must not play
    // twice.
    if (!shownEffect) shownEffect = view.PlayVFX(flightFx, &view.Art().Object(), false);
}

} // namespace Puzzle::Match3
