#pragma once

#include "minigames/pottery/MinigameController.h"
#include "minigames/pottery/tournament/LikesTournamentMainScreen.h"
#include "minigames/pottery/tournament/PotterPvPManager.h"

#include <set>

namespace QuonMinigames::Potter {
struct Step;
}

namespace QuonMinigames::PotterPvP {

/// Adds the rules of a tournament to a pottery run: items can have a price, the time for shaping is limited, and the
/// player can switch between the stages that they have already been in.
class Tournament final {
public:
    explicit Tournament(Potter::MinigameController& controller);

    IPotterPvPManager& Manager() const { return *manager; }

    /// Continues a vase that was begun earlier. Returns false if there is none.
    bool Resume();
    void Save();
    void StageEntered(StateType stage);
    void Update(float seconds);
    /// Called when the player begins to leave. The buttons of the tournament do nothing from now on.
    void Leave();
    /// Returns whether the tournament has this stage, and it is open. May change between two steps.
    bool IsOpen(StateType stage) const;
    /// Handles an event of the panel: for example, buys the item that the player has pressed. Returns false if the
    /// current step must not receive the event.
    bool HandleEvent(const MainPanelEvent& event);
    /// Called when the player has used an item.
    void Applied(const std::string& itemId);
    /// Called after the finale. Returns true if the run goes on with another vase.
    bool EndVase();

private:
    const Potter::Step& Current() const;
    void RefreshCaptions() const;
    bool Select(const std::string& itemId);
    void RestoreSelection();
    /// Selects what the manager has selected meanwhile, as after a purchase that took some time.
    void SyncSelection();
    void SwitchTo(StateType stage);
    /// Returns false while a step begins or ends, in the kiln and in the finale.
    bool MayLeaveStage() const;
    /// Called when the player enters the current stage, or works in it.
    void MarkCurrentStage();
    void ShowStages();
    void ShowCurrentStage() const;
    void HandInVase();
    bool IsRevertAvailable() const;
    /// Undoes the work of the current stage.
    void UndoStage();
    /// Returns to the previous stage, and undoes what `Step::undone` says.
    void GoBack();

    Potter::MinigameController& controller;
    MainPanel& panel;
    std::shared_ptr<IPotterPvPManager> manager;
    LikesTournamentMainScreen& screen;
    Base::Connections connections;
    std::set<StateType> enteredGameplayStates;
    StateType current = StateType::None;
    bool isNew = false;       // the stage has just been entered
    bool isSwitching = false; // with the row of stages; the vase isn't saved then
    bool hasPainted = false;  // since the player entered the stage
    bool isVaseSeen = false;  // the player has seen the finished vase
    /// Seconds that are left in the current step; none = no limit, 0 or less = the player has to buy more.
    /// `shapingTimeLeft` is kept for a return to the shaping; none = this vase hasn't been shaped yet.
    std::optional<float> timeLeft, shapingTimeLeft;
    IPotterPvPManager::BegunVase begun; // last saved state
};

} // namespace QuonMinigames::PotterPvP
