#pragma once

#include "base/Signal.h"
#include "minigames/framework/Minigame.h"
#include "minigames/pottery/MinigameEnvironment.h"

#include <set>

namespace QuonMinigames::PotterPvP {

using Potter::StateType;

/// On which terms the player may use a thing.
struct BuyStageItemInfo {
    int itemPrice = 0, itemCurrentCount = 0;
    bool isFree = false;
    /// He has paid for it before.
    bool isPreviouslySelected = false;
    /// False: it is not to be had this time, and not seen.
    bool isOffered = true;
    /// How it looks in the row; none: as always.
    std::shared_ptr<Engine::Sprite> itemSprite;

    bool CanBeSelected() const { return isOffered && (isFree || isPreviouslySelected || itemCurrentCount > 0); }
};

/// What a tournament says about the vases that are made for it. It comes with the launch of the minigame. The answers
/// that stand here are those of one where everything is open and free, and which ends with the first vase.
class IPotterPvPManager : public AdditionalMinigameParams {
public:
    /// Steps that are not played are left out.
    virtual bool IsPlayed(StateType) const { return true; }
    /// The player may come back to it. What was fired can't be shaped any more.
    virtual bool IsSwitchingAvailable(StateType stage) const;
    /// How many vases he has to finish before; 0: it is open.
    virtual int VasesToUnlock(StateType) const { return 0; }

    virtual BuyStageItemInfo GetBuyStageItemInfo(const std::string& /*itemId*/) const { return {.isFree = true}; }
    /// He wants something that he doesn't have. False: he doesn't get it.
    virtual bool TryBuyItem(const std::string& /*itemId*/) { return false; }
    /// He has used it on his vase: once more, if it is used up.
    virtual void ApplyElementAction(const std::string& /*itemId*/) {}

    /// Seconds for the shaping; without any, as long as he likes.
    virtual int GetSculptingStartDuration() const { return -1; }
    virtual int GetSculptingAdditionalTimePrice() const { return 0; }
    /// How many more seconds he gets; 0: none.
    virtual int TryBuySculptingAdditionalTime() { return 10; }

    /// False: the player looks at his vase until it is, without praise.
    virtual bool IsCompletionAvailable() const { return true; }
    /// He has been at work there, also by coming to it; the row of stages is for stages with such a mark.
    virtual void MarkStateInteraction(StateType stage) { interactedStates.insert(stage); }
    virtual bool IsStateInteractionMarked(StateType stage) const { return interactedStates.contains(stage); }

    /// False: after each vase comes another one.
    virtual bool IsDefaultFinalGameplayStateClosing() const { return true; }
    /// One is finished, and is being admired. The result has its pictures.
    virtual void FinishPotterPvP(const MinigameResult& /*vase*/) {}

    /// Raise it when prices, counts or stages have changed.
    Base::Signal<> OnTotalUpdated;

    // --- what the player did

    /// What he uses in a step; empty: nothing yet.
    virtual std::string GetSelectedId(StateType stage) const;
    virtual void SelectItem(StateType stage, const std::string& itemId);
    /// He takes back what he has chosen since he came to the step.
    virtual void RevertSelection(StateType stage);
    /// He goes elsewhere: his choice stands.
    virtual void ApplySwitching() { picksOfPhase = 0; }

    /// The vase that he has begun, and the step that it is in; none: he begins a new one.
    struct BegunVase {
        std::shared_ptr<Potter::MinigameRestorableData> vase;
        StateType state = StateType::None;
    };
    /// After each step, and when he leaves.
    virtual void SaveState(const BegunVase& begun) { lastVase = begun; }
    /// When he comes back.
    virtual BegunVase LoadState() const { return lastVase; }

private:
    BegunVase lastVase;
    /// What he has from the start.
    std::map<StateType, std::vector<std::string>> selectedItems{{StateType::SculptingRawSelection, {"Clay_Terracot"}},
                                                                {StateType::Colouring, {"Colouring_White"}},
                                                                {StateType::Stencils, {"Japan_01_new"}},
                                                                {StateType::PropsDecoration, {"porp_2"}}};
    std::size_t picksOfPhase = 0;
    std::set<StateType> interactedStates;
};

/// For whoever plays without a tournament around him: everything is his.
class DefaultPotterPvPManager final : public IPotterPvPManager {};

} // namespace QuonMinigames::PotterPvP
