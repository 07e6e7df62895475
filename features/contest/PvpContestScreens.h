#pragma once

#include "engine/time/OwnRoutine.h"
#include "features/contest/PvpContestFeature.h"
#include "features/duel/DuelScreens.h"

namespace Dodi {

class PvpEventWindow;

/// Shows the contest: its button beside the room, the windows behind it, and both sides around each level.
class PvpContestScreens final : DuelScreens {
public:
    PvpContestScreens(MainManager& game, PvpContestFeature& feature, EventButton& button,
                      const PvpContestConfig& config, const PvpFeatureState& save);

    /// Each frame.
    void Update();
    /// The contest is gone.
    void Close();

    void RefreshWidget();
    void ButtonPressed();
    void ComeHome();
    /// What a level has brought flies to the button.
    void PlayPoints(int points, Engine::Completion<> done);
    /// What the player has to know now, if anything.
    void ShowNews(Engine::Completion<Shown> done);

    void ShowVersus(std::function<void()> done);
    void ShowStanding(Engine::SceneObject& above);

private:
    /// How a duel came out, its prize, and the next one.
    Engine::Routine PlayOn() override;
    /// Answers when the player goes to play levels.
    Engine::Ask<bool> ShowContest();
    void FillContest();
    void ShowScores();
    void StartDuel();
    void SkipTheRest();
    Engine::Routine FindOpponent(bool isFree);
    void ShowRules();
    Engine::Ask<bool> ShowResults();

    PvpContestFeature& feature;
    EventButton& button;
    const PvpContestConfig& config;
    const PvpFeatureState& save;

    Engine::Ref<PvpEventWindow> window;
    ContestState shownState = ContestState::None;
    int shownEvent = 0;              // the next one may begin as soon as this one ends
    bool hasHadTurn = false;         // since he came home: from now on results open by themselves
    bool hasNewResults = false;      // they open as soon as nothing else is open
    bool isInvitation = false;       // to a new event, which he sees by itself
    std::pair<int, int> shownScores; // the player's, and the opponent's
    Engine::OwnRoutine search;
};

} // namespace Dodi
