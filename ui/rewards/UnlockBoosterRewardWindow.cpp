/*
 * Pops up boosters one after another in a ring, lets each fly to the target of its reward, then
 * closes the window and calls `done`. Open() gets the window and starts Play(), a coroutine that
 * puts all moves into one sequence at computed times and waits for its end. The target is told of
 * each booster as it lands, and which one is the last.
 */
#include "ui/rewards/UnlockBoosterRewardWindow.h"

#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/sound/Haptics.h"
#include "engine/text/Text.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiMoves.h"
#include "ui/frames/UiManager.h"
#include "widgets/Effects.h"
#include "widgets/Flights.h"

#include <cmath>
#include <numbers>
#include <utility>

namespace Dodi {

using Base::Vector3;

void UnlockBoosterRewardWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, backdrop, ring, rewardSample, boostersCollectRadius, boosterScale, boostersSpawnDelay, effectDelay,
           fadeIn, fadeOut, TargetOffset, flight, lastFlight);
}

void UnlockBoosterRewardWindow::Open(UiManager& ui, RewardInfo booster, std::function<void()> done) {
    ui.Windows->Show<UnlockBoosterRewardWindow>("UnlockBoosterRewardWindow", [=](UnlockBoosterRewardWindow* window) {
        // `done` is called even if there is no window, so that a caller waiting for it can go on.
        if (!window) return done();
        window->StopRoutines(); // the window may return after another one
        window->StartRoutine(window->Play(booster, done));
    });
}

// Takes its parameters by value, because the coroutine goes on after the call that started it has
// returned.
Engine::Routine UnlockBoosterRewardWindow::Play(RewardInfo booster, std::function<void()> done) {
    // Splits the amount into single boosters: an amount of 3 becomes three rewards with an amount
    // of 1 each. Zero or less still shows one. `booster` itself keeps the amount 1, so each
    // landing below hands over exactly one.
    const auto amount = static_cast<std::size_t>(std::max(std::exchange(booster.Amount, 1), 1));
    const auto boosters = ShowRewards(*ring, *rewardSample, std::vector(amount, booster));
    const auto count = static_cast<int>(boosters.size());
    const Engine::Ref<RewardTarget> target = RewardTarget::Find(booster);
    // A temporary child of the target, which gives the flights an object to aim at with the offset
    // applied. It is destroyed after the last flight.
    const Engine::Ref<Engine::SceneObject> landing = target ? &target->Object().AddChild("Landing") : nullptr;
    if (landing) landing->SetLocalPosition({TargetOffset.x, TargetOffset.y});
    PlaySound("InGameBoostersApply");
    Engine::App().haptics.Play(Engine::Haptic::Success);
    backdrop->SetAlpha(0);
    fadeIn.Fade(*backdrop, 1);

    Engine::Sequence animation = Engine::NewSequence();
    for (int i = 0; i < count; ++i) {
        // The first booster is at the top and the others follow counterclockwise. With four and a
        // radius of 190 they are at (0, 190), (-190, 0), (0, -190) and (190, 0).
        const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(i) / static_cast<float>(count);
        const float startTime = boostersSpawnDelay * static_cast<float>(i);
        // With a spawn delay of 0.3, a pop of 0.3 and an effect delay of 0.05, the third booster
        // appears at 0.6 and takes off at 0.95 seconds.
        const float flightTime = startTime + boosterScale.duration + effectDelay;
        const auto& view = boosters[static_cast<std::size_t>(i)];
        view->ShowAmount(false); // the player sees how many there are
        auto& object = view->Object();
        object.SetLocalPosition(Vector3(-std::sin(angle), std::cos(angle), 0) * boostersCollectRadius);
        animation.Insert(startTime, boosterScale.PopIn(object));
        animation.Insert(flightTime, [view] {
            if (view) PlayEffect("ui/Sparks", view->Object());
        });
        // Without a target the booster stays in the ring until the window is hidden.
        if (!target) continue;
        const bool isLast = i == count - 1;
        const auto landed = [landedObject = Engine::Ref(&object), target, booster, isLast] {
            if (landedObject) landedObject->SetActive(false);
            if (target) target->Receive(booster, isLast);
        };
        animation.Insert(flightTime, FlyTo(object, *landing, isLast ? lastFlight : flight).OnComplete(landed));
    }
    // The backdrop begins to fade when the last booster has popped up, which is `effectDelay`
    // before that one takes off.
    animation.Insert(boostersSpawnDelay * static_cast<float>(count - 1) + boosterScale.duration,
                     fadeOut.Fade(*backdrop, 0));
    animation.TieTo(Object());
    co_await animation;
    if (landing) landing->Destroy();
    Ui().HideActiveFrame(*this);
    Engine::App().haptics.Play(Engine::Haptic::Heavy);
    done();
}

} // namespace Dodi
