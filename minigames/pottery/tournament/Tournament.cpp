/*
 * Stands between the panel, the manager with the rules and the controller that runs the steps of a
 * vase. StageEntered() prepares a new step; Update() then waits until it is working, restores its
 * selection and runs the clock. HandleEvent() decides which events of the panel reach the step.
 * The piece holds the work and the manager the selections, so undoing has to change both. After
 * the finale, EndVase() tells whether another vase follows.
 */
#include "minigames/pottery/tournament/Tournament.h"

#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "engine/scene/SceneObject.h"
#include "minigames/framework/QuonEnvironment.h"
#include "minigames/framework/ui/CompleteResultScreen.h"
#include "minigames/pottery/MinigameRestorableData.h"
#include "minigames/pottery/states/Steps.h"
#include "ui/frames/UiManager.h"

#include <algorithm>

namespace QuonMinigames::PotterPvP {

using Potter::Step;
using Type = MainPanelEvent::TypeOfEvent;

Tournament::Tournament(Potter::MinigameController& controller)
    : controller(controller), panel(controller.GetMinigame().Panel()),
      manager(std::dynamic_pointer_cast<IPotterPvPManager>(controller.GetMinigame().Params().AdditionalParams)),
      screen(*panel.Object().GetBelow<LikesTournamentMainScreen>(Engine::Inactive::Too)) {
    if (!manager) manager = std::make_shared<DefaultPotterPvPManager>();
    screen.Object().SetActive(true);
    panel.graduate = screen.Object().GetBelow<CompleteResultScreen>(Engine::Inactive::Too);
    screen.UpdatePhases(false, true, false, false);
    screen.UpdateEnergyCount(0);
    screen.UpdateCoinsCount(0);
    screen.UpdatePrizeCount(0);
    ShowStages();
    connections += manager->OnTotalUpdated.Subscribe([this] {
        ShowStages();
        RefreshCaptions();
        SyncSelection();
    });
    connections += screen.StageIconClicked.Subscribe([this](StateType stage) { SwitchTo(stage); });
    connections += screen.NextPressed.Subscribe([this] {
        auto* state = this->controller.CurrentState();
        if (state && Current().isStage) state->OnUIEvent({.EventType = Type::ButtonApply_Click});
    });
    connections += screen.PreviousPressed.Subscribe([this] { GoBack(); });
    connections += screen.SculptingScreen->OnBuyClicked.Subscribe([this] {
        const int seconds = manager->TryBuySculptingAdditionalTime();
        if (seconds <= 0) return;
        // Replaces the rest instead of adding to it: a clock at -0.006 gets exactly 10 seconds
        // from a purchase of 10. Without new seconds it stays run out, and HandleEvent() goes on
        // refusing touches.
        timeLeft = float(seconds);
        screen.SculptingScreen->SetTimer(*timeLeft); // the player can go on at once
    });
    for (const int group : {1, 2})
        panel.Group(group).CaptionOf = [this](const std::string& id) -> ContentButton::Caption {
            const BuyStageItemInfo info = manager->GetBuyStageItemInfo(id);
            // An item in use keeps showing its count, even 0. A paint that costs 50, has a count
            // of 0 and was never paid for reads "0" while it is selected, and "50" once another
            // one is. An item that isn't offered disappears even while selected.
            const bool isUsed = manager->GetSelectedId(current) == id;
            using enum ContentButton::Terms;
            if (!info.isOffered) return {Away};
            if (!info.CanBeSelected() && !isUsed) return {Price, std::to_string(info.itemPrice), info.itemSprite};
            if (info.isFree) return {Free, "", info.itemSprite};
            return {Count, std::to_string(info.itemCurrentCount), info.itemSprite};
        };
}

const Step& Tournament::Current() const { return Step::Of(current); }

bool Tournament::IsOpen(StateType stage) const {
    return manager->IsPlayed(stage) && manager->VasesToUnlock(stage) == 0;
}

void Tournament::ShowStages() {
    std::vector<LikesTournamentMainScreen::PotterStageInfo> stages;
    for (const StateType stage : controller.Environment().StateOrder())
        if (manager->IsPlayed(stage) && Step::Of(stage).isStage)
            stages.push_back({stage, manager->VasesToUnlock(stage)});
    screen.SetStages(stages);
    ShowCurrentStage();
}

bool Tournament::Resume() {
    begun = manager->LoadState();
    if (!begun.vase || begun.state == StateType::None) return false;
    for (const StateType stage : controller.Environment().StateOrder()) {
        enteredGameplayStates.insert(stage);
        if (stage == begun.state) break;
    }
    shapingTimeLeft = begun.vase->SculptingTimeLeft;
    controller.GoOnWith(*begun.vase, begun.state);
    return true;
}

void Tournament::Save() {
    begun = {};
    if (current != StateType::None && !isVaseSeen) {
        begun = {controller.piece->Record(), current};
        // Outside the shaping `timeLeft` is empty, so the time kept on leaving it is stored: 12.5
        // seconds left there are still 12.5 when the vase is saved during painting.
        begun.vase->SculptingTimeLeft = timeLeft ? timeLeft : shapingTimeLeft;
    }
    manager->SaveState(begun);
}

// The order of the lines matters: `current` and `timeLeft` still belong to the step being left
// until they are overwritten. The save comes last and so records the new step.
void Tournament::StageEntered(StateType stage) {
    const bool isNext = current != StateType::None && !isVaseSeen; // false if a vase has just been begun
    // Without a limit, too, no time is left for a return to the clay: the player has to buy some.
    if (Current().isTimed && !isVaseSeen) shapingTimeLeft = timeLeft.value_or(-1);
    current = stage;
    isNew = true;
    hasPainted = false;
    enteredGameplayStates.insert(stage);
    MarkCurrentStage();
    if (stage == StateType::Final && begun.state != stage) // otherwise the last run has handed it in
        controller.StartRoutine([this]() -> Engine::Routine {
            co_await Engine::NextFrame(); // taking the pictures takes a while; the cover, if any, hides this
            HandInVase();
        });
    screen.SculptingScreen->Hide();
    timeLeft.reset();
    isVaseSeen = false;
    if (Current().isTimed) {
        const int duration = manager->GetSculptingStartDuration();
        // A return to the shaping takes up the kept time: with a duration of 60 and 12.5 seconds
        // left, the clock starts at 12.5; with -1 kept, the offer appears at once. Only a vase not
        // shaped yet gets the full 60, or no limit if the duration is 0 or less.
        timeLeft = shapingTimeLeft || duration <= 0 ? shapingTimeLeft : float(duration);
        if (timeLeft && *timeLeft <= 0) screen.SculptingScreen->ShowOffer(manager->GetSculptingAdditionalTimePrice());
    }
    // The flag is cleared first, even if nothing is saved, so that one switch can't suppress a
    // later save.
    if (!std::exchange(isSwitching, false) && isNext) Save();
}

// The tests go from wide to narrow: the back key comes first, the undo button is updated until the
// step closes, and the selection and the clock wait for the working phase. So no shaping time
// passes while a step begins or ends.
void Tournament::Update(float seconds) {
    const auto* ui = Dodi::UiManager::Instance();
    const bool isBack = Engine::App().input.WentDown(Engine::Key::Escape) && !(ui && ui->HandlesBackButton());
    if (isBack && panel.buttonClose->IsShown()) return panel.OnEvent.Raise({.EventType = Type::ButtonClose_Click});
    const GameplayStateBase* state = controller.CurrentState();
    const bool isLeaving = controller.GetMinigame().IsGoingToClose();
    if (isLeaving || !state || state->CurrentStage() == GameplayStateBase::Stage::Closing) return;
    const bool isDecorating = Current().isStage && !Current().isTimed;
    panel.ShowBack(isDecorating && IsRevertAvailable());
    if (state->CurrentStage() != GameplayStateBase::Stage::Working) return;
    // RestoreSelection() sends an event to the step, so it waits for the first working frame.
    // Until then `isNew` makes HandleEvent() refuse touches.
    if (std::exchange(isNew, false)) {
        if (isDecorating) panel.ShowApply(true);
        RestoreSelection();
    }
    if (!timeLeft || *timeLeft <= 0) return;
    *timeLeft -= seconds;
    if (*timeLeft > 0) return screen.SculptingScreen->SetTimer(*timeLeft);
    // Reached once each time the clock runs out: 0.01 seconds less a frame of 0.016 gives -0.006,
    // and the check above ends later calls until time is bought.
    controller.CurrentState()->OnUIEvent({.EventType = Type::TouchUp}); // ends the player's touch
    screen.SculptingScreen->ShowOffer(manager->GetSculptingAdditionalTimePrice());
}

void Tournament::Leave() {
    connections.Clear();
    screen.ShowCurrentStage(StateType::None);
    screen.SculptingScreen->Hide();
}

bool Tournament::IsRevertAvailable() const {
    // Paint counts only if applied during this visit, as StageEntered() clears the flag. Ornaments
    // from earlier visits count too, because the piece is asked. For the lamp kind, undoing is
    // offered even without one.
    if (Current().paint) return hasPainted;
    const auto& ornament = Current().ornament;
    return ornament && (*ornament == Potter::OrnamentKind::Lamp || controller.piece->Has(*ornament));
}

void Tournament::RefreshCaptions() const {
    for (const int group : {1, 2}) panel.Group(group).RefreshCaptions();
}

/// Selects what the player used last in this stage; without that, nothing is selected.
void Tournament::RestoreSelection() {
    RefreshCaptions();
    ButtonGroup& group = panel.Group(1);
    const int index = group.IndexOf(manager->GetSelectedId(current));
    // The piece keeps its glaze or lampshade. Once there are flowers, the step shows the row of flowers instead.
    if (Current().keepsChoice && (index < 0 || controller.piece->ChosenOrnaments().decorID)) return;
    group.SetSelection(index, true);
    // Goes straight to the step, because Select() would add the item to the manager's history
    // again. A negative index is sent too, so that the step learns that nothing is selected.
    controller.CurrentState()->OnUIEvent({.EventType = Type::ButtonGroup_Click, .ButtonIndex = index});
}

void Tournament::SyncSelection() {
    GameplayStateBase* state = controller.CurrentState();
    if (!state || state->CurrentStage() != GameplayStateBase::Stage::Working || isNew) return;
    const std::string chosen = manager->GetSelectedId(current);
    for (const int number : {1, 2}) {
        ButtonGroup& group = panel.Group(number);
        const int index = group.IndexOf(chosen);
        // Skipping a row that already has the item selected keeps repeated updates from sending
        // the step the same click again.
        if (index < 0 || index == group.Selection() || !group.Object().Get<HidingPart>()->IsShown()) continue;
        group.SetSelection(index);
        state->OnUIEvent({.EventType = Type::ButtonGroup_Click, .ButtonIndex = index, .ItemId = chosen});
    }
}

bool Tournament::Select(const std::string& itemId) {
    const bool canUse = manager->GetBuyStageItemInfo(itemId).CanBeSelected() || manager->TryBuyItem(itemId);
    if (canUse) manager->SelectItem(current, itemId);
    for (const int group : {1, 2}) {
        panel.Group(group).RefreshCaptions();
        // Done after a refusal too: if white is in use and the player doesn't get blue, the
        // selection returns to white, and the false result keeps the click from the step.
        panel.Group(group).SetSelection(panel.Group(group).IndexOf(manager->GetSelectedId(current)));
    }
    return canUse;
}

bool Tournament::HandleEvent(const MainPanelEvent& event) {
    switch (event.EventType) {
    case Type::ButtonGroup_Click: return Select(event.ItemId);
    case Type::ButtonRevert_Click: UndoStage(); return false;
    case Type::ButtonApply_Click: manager->ApplySwitching(); return true;
    case Type::TouchDown: MarkCurrentStage(); [[fallthrough]];
    case Type::TouchActive:
    // TouchUp isn't refused, so a touch that began in time can still end.
    case Type::TouchMove: return !isNew && (!timeLeft || *timeLeft > 0);
    default: return true;
    }
}

void Tournament::Applied(const std::string& itemId) {
    if (current == StateType::None) return; // the run hasn't begun yet
    hasPainted = true;
    manager->ApplyElementAction(itemId);
    RefreshCaptions();
}

void Tournament::UndoStage() {
    GameplayStateBase* state = controller.CurrentState();
    const bool isWorking = state && state->CurrentStage() == GameplayStateBase::Stage::Working;
    if (!isWorking || controller.GetMinigame().IsGoingToClose()) return; // nothing is undone while the player leaves
    controller.GetMinigame().Analytics().OnUserUndo();
    if (Current().ornament)
        controller.piece->RemoveLast(*Current().ornament); // only the last one
    else if (auto* step = dynamic_cast<Potter::GameplayState*>(state)) {
        step->OnUIEvent({.EventType = Type::TouchUp}); // a finger may still be painting
        step->RevertProgress();
        hasPainted = false;
    }
    manager->RevertSelection(current);
    // RestoreSelection() can return without changing the row if the step keeps its choice, so the
    // row is cleared first. It also reads the piece and the manager's selections, which have to be
    // undone by then.
    panel.Group(1).SetSelection(-1);
    RestoreSelection();
}

bool Tournament::MayLeaveStage() const {
    const GameplayStateBase* state = controller.CurrentState();
    return state && state->CurrentStage() == GameplayStateBase::Stage::Working && Current().isStage;
}

void Tournament::GoBack() {
    if (!MayLeaveStage() || Current().offersClay) return;
    if (Current().undone == Step::Undone::Last) controller.piece->RemoveLast(*Current().ornament);
    if (Current().undone == Step::Undone::All) { // even if there is no previous stage
        controller.GetMinigame().Analytics().OnUserUndo();
        controller.CurrentState()->OnUIEvent({.EventType = Type::ButtonRevert_Click});
    }
    const std::vector<StateType> order = controller.Environment().StateOrder();
    auto previous = std::ranges::find(order, current);
    while (previous != order.begin()) {
        --previous;
        // With stage A open, B closed and C current, the search passes B and loads A. If no
        // earlier stage is open, the player stays here, but what was undone above remains undone.
        if (!Step::Of(*previous).isStage || !IsOpen(*previous)) continue;
        manager->ApplySwitching(); // the earlier stage can only undo its own selections
        return controller.LoadChosenState(*previous);
    }
}

void Tournament::SwitchTo(StateType stage) {
    if (const int count = manager->VasesToUnlock(stage); count > 0)
        screen.ShowUnlockInfo(count);
    else if (stage != current && enteredGameplayStates.contains(stage) && manager->IsSwitchingAvailable(stage) &&
             MayLeaveStage()) {
        manager->ApplySwitching();
        isSwitching = true;
        controller.LoadChosenState(stage);
    }
    // A refused press ends here too, so the row shows the stage that the player is really in.
    ShowCurrentStage();
}

void Tournament::MarkCurrentStage() {
    manager->MarkStateInteraction(current);
    ShowCurrentStage();
}

void Tournament::ShowCurrentStage() const {
    screen.ShowCurrentStage(manager->IsStateInteractionMarked(current) ? current : StateType::None);
}

void Tournament::HandInVase() {
    MinigameResult result = controller.GetMinigame().Result();
    result.ResultType = TypeOfMinigameResult::Completed;
    result.RestorableData = controller.piece->Record();
    QuonEnvironment::MakeFakeRenderingResult(controller.Config(), controller.Environment(), result);
    manager->FinishPotterPvP(result);
}

bool Tournament::EndVase() {
    // From now on Save() stores no vase, and StageEntered() takes the next step as the start of a
    // new one. Clearing the kept time gives that vase its full duration.
    isVaseSeen = true;
    shapingTimeLeft.reset();
    if (manager->IsDefaultFinalGameplayStateClosing()) return false;
    begun = {};
    manager->SaveState(begun);
    return true;
}

} // namespace QuonMinigames::PotterPvP
