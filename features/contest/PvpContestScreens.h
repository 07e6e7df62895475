#pragma once

#include "engine/time/OwnRoutine.h"
#include "features/contest/PvpContestFeature.h"
#include "features/duel/DuelScreens.h"

namespace Dodi {

class PvpEventWindow;

/// Screens of the contest: its button on the home screen, the windows behind it, and the windows and panels with both
/// players before and after a level.
class PvpContestScreens final : DuelScreens {
public:
    PvpContestScreens(MainManager& game, PvpContestFeature& feature, EventButton& button,
                      const PvpContestConfig& config, const PvpFeatureState& save);

    /// Must be called each frame.
    void Update();
    /// Closes all windows of the contest.
    void Close();

    void RefreshWidget();
    void ButtonPressed();
    void OnHomeEntered();
    /// Flies the points of the last level to the button.
    void PlayPoints(int points, Engine::Completion<> done);
    /// Opens the result of a duel or the invitation to a new event, if there is one.
    void ShowNews(Engine::Completion<Shown> done);

    void ShowVersus(std::function<void()> done);
    void ShowStanding(Engine::SceneObject& parent);

private:
    /// Shows the result of the last duel, pays its prize, and offers the next duel.
    Engine::Routine ShowEventWindows() override;
    /// Returns true when the player wants to play a level.
    Engine::Ask<> ShowContest();
    void FillContest();
    void ShowScores();
    void StartDuel();
    void EndShowChain();
    Engine::Routine FindOpponent(bool isFree);
    void ShowRules();
    Engine::Ask<> ShowResults();

    PvpContestFeature& feature;
    EventButton& button;
    const PvpContestConfig& config;
    const PvpFeatureState& save;

    Engine::Ref<PvpEventWindow> window;
    ContestState shownState = ContestState::None;
    int shownEvent = 0; // id of the event; a new one may begin in the moment in which the last one ends
    /// ShowNews() was called since the player came home. From then on, new results open by themselves.
    bool wasNewsShown = false;
    bool hasNewResults = false;      // there are results, which open as soon as no other window is open
    bool isInvitation = false;       // the contest was opened by the show chain, to present a new event
    std::pair<int, int> shownScores; // scores of the player and of the opponent
    Engine::OwnRoutine search;
};

} // namespace Dodi
