/*
 * Plays a player's visits to the events: takes the rewards, closes what is open, and keeps the
 * races going. GoThroughWindows() tries buttons by name in a fixed rhythm until home is free,
 * calling onFrame between short stretches of play. ContinueRaces() uses it to get through the
 * results of a race before it starts the next one.
 */
#include "tests/features/PlayerOfEvents.h"

#include "engine/drawing/Drawing.h"
#include "features/balloonrace/BalloonRace.h"
#include "features/pinata/Pinata.h"
#include "features/regatta/Regatta.h"
#include "meta/home/Home.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"

#include <array>

using namespace Dodi;

PlayerOfEvents::PlayerOfEvents(std::vector<std::string> configs) : GameWithFeatures(std::move(configs)) {
    app.drawing.isOn = false;
    SetClock(Base::DateTime(2026, 5, 28, 9));
}

// Being away from home counts as well, so GoThroughWindows() goes on until the player is back.
bool PlayerOfEvents::IsAnythingShown() const {
    return !game->CurrentHome || game->CurrentHome->IsRewardsChainShowing() || game->ui.Windows->Served() ||
           game->ui.Popups->Served();
}

void PlayerOfEvents::GoThroughWindows() {
    for (int step = 0; step < 80 && IsAnythingShown(); ++step) {
        TryTouch({"acceptButton", "claimButton", "Continue", "TapArea", "clickArea", "Dim", "Fade", "Go"});
        // The chest of a race needs time to open
        const bool isRace = game->ui.FindActiveFrame("RegattaRaceScreen");
        // Tries to close at steps 5, 11, 17 and so on, but for a race only at 25, 45 and 65, so
        // that its rewards are not cut off.
        const bool isTimeToClose = isRace ? step >= 20 && step % 20 == 5 : step % 6 == 5;
        if (step % 20 == 2) TryTouch("Claim");
        // After the end of the event, a full pinata can only be broken
        if (game->ui.FindActiveFrame("PinataMainWindow") && Save<PinataStorage>().StateType == PinataState::Completed)
            TryTouch("playButton");
        if (isTimeToClose) TryTouch("closeButton");
        FollowHands();
        // Ten short stretches make half a second for each step, with onFrame called after every
        // one.
        for (int frame = 0; frame < 10; ++frame) Play(0.05), onFrame();
        LeaveBoard();
    }
    CloseWindows();
    for (int step = 0; step < 20 && game->states.IsStateSwitching(); ++step) Play(0.5); // maybe to the merge board
    LeaveBoard();
}

void PlayerOfEvents::ContinueRaces() {
    const std::array<RaceController*, 2> kinds{game->features.FindFeature<RegattaFeatureController>(),
                                               game->features.FindFeature<BalloonRaceFeatureController>()};
    for (RaceController* races : kinds) {
        if (const auto race = races->ActualRace(); race && race->IsOver()) {
            races->Open();
            GoThroughWindows();
        }
        // Asks for the race again, since going through its results may have ended it.
        if (races->IsInProgressState() && !races->ActualRace()) races->StartNewRace();
    }
}
