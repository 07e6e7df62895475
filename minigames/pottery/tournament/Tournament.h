#pragma once

#include "minigames/pottery/MinigameController.h"
#include "minigames/pottery/tournament/LikesTournamentMainScreen.h"
#include "minigames/pottery/tournament/PotterPvPManager.h"

#include <set>

namespace QuonMinigames::Potter {
struct Step;
}

namespace QuonMinigames::PotterPvP {

/// A pottery run for a tournament: things may have their price, shaping its time, and the player goes back to any stage
/// that he has been to.
class Tournament final {
public:
    explicit Tournament(Potter::MinigameController& controller);

    IPotterPvPManager& Manager() const { return *manager; }

    /// Goes on with a vase that was begun earlier, if there is one.
    bool Resume();
    void Save();
    void StageEntered(StateType stage);
    void Update(float seconds);
    /// The player is on his way out: nothing of it works any more.
    void Leave();
    /// Not left out, nor still closed: that may change between two steps.
    bool IsOpen(StateType stage) const;
    /// Whether the running step may hear of it.
    bool Allow(const MainPanelEvent& event);
    /// The player has used a thing.
    void Applied(const std::string& itemId);
    /// The player has seen his vase. True: he makes another one.
    bool BeginsAnother();

private:
    const Potter::Step& Current() const;
    bool Select(const std::string& itemId);
    void ChooseAgain();
    /// What the manager has chosen since, as after a purchase that took its time.
    void TakeOverChoice();
    void SwitchTo(StateType stage);
    /// Not while a step comes or goes, nor when it is clay no more, or handed in.
    bool MayLeaveStage() const;
    /// The player has done something in this stage.
    void Touched();
    void ShowStages();
    void ShowCurrentStage() const;
    void TakeVase();
    bool IsRevertAvailable() const;
    /// Without leaving the stage.
    void TakeBack();
    /// To the stage before, and what was done last goes.
    void GoBack();

    Potter::MinigameController& controller;
    MainPanel& panel;
    std::shared_ptr<IPotterPvPManager> manager;
    LikesTournamentMainScreen& screen;
    Base::Connections connections;
    std::set<StateType> enteredGameplayStates;
    StateType current = StateType::None;
    bool isNew = false;                             // the stage
    bool isSwitching = false;                       // by the row of stages: that keeps no vase
    bool hasPainted = false;                        // in this stage, since he came to it
    bool isSeen = false;                            // the finished vase
    std::optional<float> timeLeft, shapingTimeLeft; // now; for whoever comes back to the clay
    IPotterPvPManager::BegunVase begun;             // as it was saved last
};

} // namespace QuonMinigames::PotterPvP
