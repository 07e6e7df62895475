/*
 * Builds one sequence in which stars and coins fly from a common point to their targets, and then
 * hides the popup and tells the caller. PlayTransaction sets the start delay before it calls Add,
 * which reads it for each flight. Touches, the back button and hiding all go through Skip, which
 * acts on the sequence held in `transaction`.
 */
#include "meta/screens/LevelCompletePopup.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/input/Input.h"
#include "ui/frames/UiManager.h"
#include "widgets/Flights.h"

namespace Dodi {

void LevelCompletePopup::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, spawnPivot, AllowSkip);
}

void LevelCompletePopup::Add(const Gain& gain, const std::string& trajectory, const std::string& spriteAddress,
                             float delay) {
    // An empty gain adds no flight, so neither of its callbacks is called.
    if (gain.amount <= 0) return;
    Engine::Sequence flight = Fly(Object(), {.trajectory = trajectory,
                                             .sprite = Engine::App().content.Load<Engine::Sprite>(spriteAddress),
                                             .from = spawnPivot->Position(),
                                             .to = gain.target,
                                             .amount = gain.amount,
                                             .delay = startDelay + delay,
                                             .onLanded = gain.onPartLanded});
    if (gain.onAllLanded) flight.OnComplete(gain.onAllLanded);
    // Each flight is inserted at time 0 and waits by its own delay: with a `startDelay` of 0.5 the
    // stars start at 0.5 s and the coins at 0.74 s.
    transaction.Insert(0, flight);
}

void LevelCompletePopup::PlayTransaction(const Gain& coins, const Gain& stars, std::function<void()> onComplete,
                                         float delay) {
    constexpr float starStays = 0.8f, coinsDelay = 0.24f; // seconds
    transaction.Kill();
    transaction = Engine::NewSequence();
    transaction.AppendPause(startDelay = delay);
    Add(stars, "flights/WonStars", "ui/Star", 0);
    // Keeps the popup open a little after the stars. The coins aren't pushed back by it, since Add
    // inserts them at time 0.
    if (stars.amount > 0) transaction.AppendPause(starStays);
    Add(coins, "flights/WonCoins", "ui/Coin", coinsDelay);
    transaction.OnComplete([this, onComplete = std::move(onComplete)] {
        // An inactive popup isn't hidden again, but the caller is told in both cases.
        if (IsActive()) Ui().HideActiveFrame(*this);
        if (onComplete) onComplete();
    });
    transaction.TieTo(Object());
}

void LevelCompletePopup::Update() {
    if (AllowSkip && Engine::App().input.WentDown()) Skip();
}

} // namespace Dodi
