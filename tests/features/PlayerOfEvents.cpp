#include "tests/features/PlayerOfEvents.h"

#include "engine/drawing/Drawing.h"
#include "features/races/RaceController.h"
#include "meta/home/Home.h"
#include "ui/frames/UiManager.h"

using namespace Dodi;

PlayerOfEvents::PlayerOfEvents(std::optional<int> greetings) : GameWithFeatures({}, greetings) {
    app.drawing.isOn = false;
    SetClock(Base::DateTime(2026, 5, 28, 9));
}

bool PlayerOfEvents::IsShownSomething() const {
    return !game->CurrentHome || game->CurrentHome->IsRewardsChainShowing() || game->ui.Windows->Served() ||
           game->ui.Popups->Served();
}

void PlayerOfEvents::GoThroughWindows() {
    for (int step = 0; step < 80 && IsShownSomething(); ++step) {
        TryTouch({"acceptButton", "claimButton", "Continue", "TapArea", "clickArea", "Dim", "Fade", "Go"});
        const bool isRace = game->ui.FindActiveFrame("RegattaRaceScreen"); // the chest of a race needs time to open
        if (step % 20 == 2) TryTouch("Claim");
        if (step % (isRace ? 20 : 6) == 5 && !(isRace && step < 20)) TryTouch("closeButton");
        FollowHands();
        for (int look = 0; look < 10; ++look) Play(0.05), watch();
        LeaveBoard();
    }
    CloseWindows();
}

void PlayerOfEvents::LookAfter(RaceController& races) {
    if (const auto race = races.ActualRace(); race && race->IsOver()) {
        races.Open();
        GoThroughWindows();
    }
    if (races.IsInProgressState() && !races.ActualRace()) races.StartNewRace();
}
