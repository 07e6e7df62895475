#pragma once

#include "base/Signal.h"
#include "minigames/framework/Minigame.h"
#include "minigames/pottery/MinigameEnvironment.h"

#include <set>

namespace QuonMinigames::PotterPvP {

using Potter::StateType;

/// Terms on which the player can use an item: a clay, a paint or an ornament.
struct BuyStageItemInfo {
    int itemPrice = 0, itemCurrentCount = 0;
    bool isFree = false;
    /// The player has paid for the item before.
    bool isPreviouslySelected = false;
    /// False: the item isn't available in this tournament, and is hidden.
    bool isOffered = true;
    /// Icon in the row; null = the usual one.
    std::shared_ptr<Engine::Sprite> itemSprite;

    bool CanBeSelected() const { return isOffered && (isFree || isPreviouslySelected || itemCurrentCount > 0); }
};

/// Rules of a tournament for which vases are made. Passed to the minigame as `MinigameParams::AdditionalParams`. By
/// default everything is open and free, and the run ends with the first vase.
class IPotterPvPManager : public AdditionalMinigameParams {
public:
    /// Returns false for steps that the tournament leaves out.
    virtual bool IsPlayed(StateType) const { return true; }
    /// Returns whether the player can switch to a stage from the row of stages. By default not to those with raw clay,
    /// because a fired vase can't be shaped.
    virtual bool IsSwitchingAvailable(StateType stage) const;
    /// Returns how many vases the player has to finish before the stage opens; 0 = it is open.
    virtual int VasesToUnlock(StateType) const { return 0; }

    virtual BuyStageItemInfo GetBuyStageItemInfo(const std::string& /*itemId*/) const { return {.isFree = true}; }
    /// Called when the player selects an item that they don't own. Returns whether they have bought it.
    virtual bool TryBuyItem(const std::string& /*itemId*/) { return false; }
    /// Called each time the player has used an item on the vase, so that its count can go down.
    virtual void ApplyElementAction(const std::string& /*itemId*/) {}

    /// Seconds for the shaping; 0 or less = no limit.
    virtual int GetSculptingStartDuration() const { return -1; }
    virtual int GetSculptingAdditionalTimePrice() const { return 0; }
    /// Returns how many more seconds the player gets; 0 = none.
    virtual int TryBuySculptingAdditionalTime() { return 10; }

    /// The finale waits, without praise, until this returns true.
    virtual bool IsCompletionAvailable() const { return true; }
    /// Marks a stage. Called when the player enters it, and at each touch. The row of stages is hidden while the
    /// current stage isn't marked.
    virtual void MarkStateInteraction(StateType stage) { interactedStates.insert(stage); }
    virtual bool IsStateInteractionMarked(StateType stage) const { return interactedStates.contains(stage); }

    /// True: the run ends after the finale. False: another vase begins.
    virtual bool IsDefaultFinalGameplayStateClosing() const { return true; }
    /// Called when a vase is finished, during the finale. `vase` includes its pictures.
    virtual void FinishPotterPvP(const MinigameResult& /*vase*/) {}

    /// Must be raised when prices, counts or stages have changed.
    Base::Signal<> OnTotalUpdated;

    // --- selected items, and the unfinished vase

    /// Returns the item that is selected in a step; empty = none.
    virtual std::string GetSelectedId(StateType stage) const;
    virtual void SelectItem(StateType stage, const std::string& itemId);
    /// Undoes the selections since the last ApplySwitching().
    virtual void RevertSelection(StateType stage);
    /// Called when the player leaves a step with "apply", backwards or by the row of stages: its selections can't be
    /// undone any more.
    virtual void ApplySwitching() { revertibleSelections = 0; }

    /// Unfinished vase, and the step that it is in; null = the player begins a new one.
    struct BegunVase {
        std::shared_ptr<Potter::MinigameRestorableData> vase;
        StateType state = StateType::None;
    };
    /// Called after each step, and when the player leaves.
    virtual void SaveState(const BegunVase& begun) { lastVase = begun; }
    /// Called when the player returns.
    virtual BegunVase LoadState() const { return lastVase; }

private:
    BegunVase lastVase;
    /// Items that are selected from the start.
    std::map<StateType, std::vector<std::string>> selectedItems{{StateType::SculptingRawSelection, {"Clay_Terracot"}},
                                                                {StateType::Colouring, {"Colouring_White"}},
                                                                {StateType::Stencils, {"Japan_01_new"}},
                                                                {StateType::PropsDecoration, {"porp_2"}}};
    std::size_t revertibleSelections = 0; // number of selections since the last ApplySwitching()
    std::set<StateType> interactedStates;
};

/// Used if the launch passes no manager. Everything is free.
class DefaultPotterPvPManager final : public IPotterPvPManager {};

} // namespace QuonMinigames::PotterPvP
