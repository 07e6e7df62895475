/*
 * Runs tutorials, which are lists of steps that wait for events. Tick takes due events from a
 * queue, and Dispatch compares them with the triggers of the running tutorial, or of those that
 * have not begun. When all triggers of a step are fulfilled, stepEndsIn counts its delay down to
 * 0; it is negative while no delay runs. EndStep then takes back the old step with Leave and
 * applies the next with Enter. At most one tutorial runs at a time, and its step 0 only waits for
 * the start.
 */
#include "merge/rules/Tutorials.h"

#include "base/Text.h"
#include "engine/app/Log.h"
#include "merge/rules/Generators.h"

namespace MergeGame {

void TutorialTrigger::Describe(Base::Fields& f) {
    FIELDS(f, Events, EventsIfNoSpace, EventsAnyway, Energy, Cameras, Coins, QuestsPassed, BattlePassLevel, TopOfStack,
           ShopHasQuestTarget, PiggyIsReady);
}

std::string HudVisibilitySetting::ToString() const {
    return Base::Format("HudVisibilitySetting source={0}; coinsVisible={1}; energyVisible={2}",
                        reinterpret_cast<std::uintptr_t>(source), coinsVisible, energyVisible);
}

void TutorialStep::Describe(Base::Fields& f) {
    FIELDS(f, Triggers);
    // Fields that are passed with a name of their own differ from the member in case, so renaming
    // the member doesn't change the key.
    f("delayBeforeStepComplete", DelayBeforeStepComplete);
    FIELDS(f, CompletesAfter, Text, SkinTexts, tutorialRootID, TextOver, viewportX, baseOffset, deleteTutorialId);
    f("hideOnExit", HideOnExit);
    FIELDS(f, hideFadeOnExit, eventTypeIfRaycastsBlocked, shouldBlockRaycasts);
    // Adds the fields of Look directly to those of the step, not as a nested object.
    Look.Describe(f);
    FIELDS(f, HandPlace, HandCell, HandObject, needSpawner, maskSize);
    f("outCells", OutCells)("inCells", InCells);
    FIELDS(f, Item, Places, Cells, ScreenAreas, OnlyObjects, OnlyOutCells, OnlyInCells, SpawnCells, PanelButtons, Hud,
           BlocksStack, LocksInputFor, Weights, DisabledSpawners, Destroys, Selects, FreeItem, UnlocksBoxes,
           UnlocksBoxesOnExit, AutoUnlockBoxes, FreeBundle, ShopScrollsTo, setScrollValueBeforeShopOpen, resetOnHide,
           ChecksBankItem, ScrollsQuestsToStart, StartsAlbum, CompletesFlow, ShowsOnExit, Logs);
}

// --- progress

void TutorialManager::Progress::GoTo(std::size_t newStep) {
    step = newStep;
    // Keeps one flag for each trigger of the step, as CheckTriggers uses the same index for both.
    // Going to a step, even the same one, forgets what was fulfilled. Behind the last step there
    // are no flags.
    fulfilled.assign(step < flow.Steps.size() ? Step().Triggers.size() : 0, false);
}

TutorialManager::TutorialManager(const Game& game, const TutorialsConfig* config, const TutorialsData* saved)
    : game(game) {
    if (!config) return;
    for (const TutorialFlow& flow : config->Flows) {
        Progress& added = flows.emplace_back(flow);
        added.GoTo(0);
        if (!saved) continue;
        const auto& infos = saved->Save.TutorStepInfos;
        const auto info = std::ranges::find(infos, flow.FlowID, &TutorialsData::TutorFlowInfo::FlowID);
        // Either mark is enough for the main tutorial: its entry in the list, or the separate
        // flag.
        added.isCompleted =
            (info != infos.end() && info->IsCompleted) || (flow.FlowID == MainFlow && saved->IsMainTutorialCompleted);
    }
    // Players who have started before there were tutorials don't need the main one.
    if (!saved && game.quests.PassedQuestsCount() > 0) CompleteCertainTutorial(MainFlow);
    // Only a message: the loop above has marked this tutorial as completed, so the next one
    // doesn't resume it.
    if (saved && saved->IsMainTutorialCompleted && saved->Save.ActiveFlowID == MainFlow)
        Engine::Log::Warning("Prevented error from save in tutorials");
    // A loop of its own, because running points to an element of flows, and flows must have its
    // final size by then.
    for (Progress& tutorial : flows) {
        if (!saved || tutorial.isCompleted || tutorial.flow.FlowID != saved->Save.ActiveFlowID) continue;
        const int step = saved->Save.ActiveFlowStep;
        // Step 0 is not resumed, as it has to be triggered again. A step behind the end is
        // ignored, for example if the config has become shorter: with 4 steps, only 1 to 3 can be
        // resumed.
        if (step <= 0 || step >= std::ssize(tutorial.flow.Steps)) continue;
        running = &tutorial;
        tutorial.GoTo(static_cast<std::size_t>(step));
        // Restrictions, weights and the other changes of a step are not part of TutorialsData, so
        // the step is applied anew.
        Enter(tutorial.Step());
    }
    UpdateBoardAndBank();
    // Subscribed after a saved step has been entered, so events that the board raises during that
    // don't reach the tutorials.
    connections += game.board.Happened.Subscribe([this](EventType event, const ObjectLogic*) { OnEvent(event); });
    // The player has to buy coins first, and the tutorial's dimming would be in the way.
    connections += game.bank.NotEnoughHard.Subscribe([this] {
        if (IsShopTutorialActive()) CompleteCurrentTutorial();
    });
}

const TutorialManager::Progress* TutorialManager::FindFlow(std::string_view id) const {
    const auto found = std::ranges::find_if(flows, [id](auto& tutorial) { return tutorial.flow.FlowID == id; });
    return found == flows.end() ? nullptr : &*found;
}

bool TutorialManager::IsMainTutorialCompleted() const {
    const Progress* const tutorial = FindFlow(MainFlow);
    // A config without this tutorial counts as completed; otherwise the game would wait for
    // something that can't happen.
    return !tutorial || tutorial->isCompleted;
}

// Board and bank get copies of the state, which are not updated by themselves. So this has to
// follow whenever a tutorial is completed or moves on to another step.
void TutorialManager::UpdateBoardAndBank() {
    const Progress* const energy = FindFlow(EnergyFlow);
    game.board.IsMainTutorialCompleted = IsMainTutorialCompleted();
    game.board.IsEnergyTutorialCompleted = !energy || energy->isCompleted;
    game.board.HasActiveTutorial = HasActiveTutorial();
    game.bank.IsTutorialActive = IsShopTutorialActive();
}

bool TutorialManager::IsTutorialComplete(std::string_view id) const {
    // Without any tutorials everything counts as completed. If there are some, an unknown id does
    // not.
    if (flows.empty()) return true;
    const Progress* const tutorial = FindFlow(id);
    if (!tutorial) Engine::Log::Warning("there is no tutorial with id: " + std::string(id));
    return tutorial && tutorial->isCompleted;
}

/// Checks all completed steps, also those of earlier sessions.
bool TutorialManager::HasShown(WindowPart part) const {
    return std::ranges::any_of(flows, [part](const Progress& tutorial) {
        const auto& steps = tutorial.flow.Steps;
        // The current step isn't included: at step 2, only the steps 0 and 1 count.
        const auto done = static_cast<std::ptrdiff_t>(tutorial.isCompleted ? steps.size() : tutorial.step);
        return std::any_of(steps.begin(), steps.begin() + done, [part](const TutorialStep& step) {
            return std::ranges::find(step.ShowsOnExit, part) != step.ShowsOnExit.end();
        });
    });
}

void TutorialManager::Complete(Progress& tutorial) {
    tutorial.isCompleted = true;
    // Only the running tutorial has changed something that must be taken back. Another one can be
    // completed beside it without disturbing it.
    if (running == &tutorial) {
        Leave(tutorial.Step());
        running = nullptr;
        stepEndsIn = -1;
        Engine::Log::Message("flow finished");
    }
    UpdateBoardAndBank();
    Saving.Raise();
    // The completed tutorial may not have been the running one, which then simply goes on.
    if (!running) BeginNext();
}

/// Begins a tutorial whose triggers were fulfilled while another one was active.
void TutorialManager::BeginNext() {
    const auto isReady = [](const Progress& tutorial) {
        // A tutorial whose step 0 has no triggers isn't begun here. It waits for Dispatch, where
        // CheckTriggers accepts it with the next event.
        return !tutorial.isCompleted && tutorial.step == 0 && !tutorial.fulfilled.empty() &&
               std::ranges::find(tutorial.fulfilled, false) == tutorial.fulfilled.end();
    };
    if (const auto next = std::ranges::find_if(flows, isReady); next != flows.end()) Begin(*next);
}

void TutorialManager::CompleteCertainTutorial(std::string_view id) {
    for (Progress& tutorial : flows)
        if (tutorial.flow.FlowID == id && !tutorial.isCompleted) Complete(tutorial);
}

void TutorialManager::CompleteCurrentTutorial() {
    if (!running) return;
    // Leave resets weights only where needAutoReset is set. Earlier steps may have left others
    // changed, and no later step will take them back now.
    ResetGenerators();
    Complete(*running);
}

void TutorialManager::CompleteAllTutorials() {
    // Completing one tutorial can begin another that is ready. That one is not completed yet, so
    // it comes later in the list and the loop still reaches it.
    for (const Progress& tutorial : flows) CompleteCertainTutorial(tutorial.flow.FlowID);
    ResetGenerators();
}

void TutorialManager::ResetGenerators() const {
    for (auto& item : game.board.ObjectsList())
        if (auto* generator = item->Get<GeneratorAddon>()) {
            generator->ResetWeights();
            generator->ResetDisabling();
        }
}

TutorialsData TutorialManager::CollectData() const {
    TutorialsData data;
    // True if the last step is completed, and only its delay is left.
    const bool isEnding = running && stepEndsIn >= 0 && running->IsLastStep();
    for (const Progress& tutorial : flows)
        data.Save.TutorStepInfos.push_back(
            {tutorial.flow.FlowID, tutorial.isCompleted || (isEnding && &tutorial == running)});
    // A tutorial that can't continue is saved without its step, and waits for its triggers again
    // after a restart.
    if (running && !isEnding && running->flow.CanContinueAfterSave) {
        data.Save.ActiveFlowID = running->flow.FlowID;
        // A step that is completed but still in its delay is saved as the next one, so that the
        // player needn't repeat it. At step 2 this saves 3 during the delay, and 2 before.
        data.Save.ActiveFlowStep = static_cast<int>(running->step) + (stepEndsIn >= 0 ? 1 : 0);
    }
    data.IsMainTutorialCompleted = IsMainTutorialCompleted();
    return data;
}

// --- events

bool TutorialManager::IsFulfilled(const TutorialTrigger& trigger, EventType event) const {
    const auto isIn = [event](const std::vector<EventType>& list) {
        return std::ranges::find(list, event) != list.end();
    };
    // These events skip all the conditions below, also those for amounts and free space.
    if (isIn(trigger.EventsAnyway)) return true;
    BoardLogic& board = game.board;
    // The board is searched only if the trigger treats a full board differently. Otherwise Events
    // also apply when no cell is free.
    const bool isBoardFull = !trigger.EventsIfNoSpace.empty() &&
                             std::ranges::none_of(board.AllCells(), [&](auto* cell) { return board.IsFree(*cell); });
    // On a full board EventsIfNoSpace replaces Events and doesn't extend it: an event that should
    // count in both cases must be in both lists.
    if (!isIn(isBoardFull ? trigger.EventsIfNoSpace : trigger.Events)) return false;
    // All of these are minimums that may be met exactly: with Energy = 5, an amount of 5 is
    // enough.
    if (board.Energy.Amount() < trigger.Energy || board.Cameras.Amount() < trigger.Cameras ||
        board.Coins.Amount() < trigger.Coins || game.quests.PassedQuestsCount() < trigger.QuestsPassed ||
        board.Host.CurrentProgressLevel() < trigger.BattlePassLevel)
        return false;
    if (trigger.TopOfStack) {
        // TryPeek passes over items that still fly to the stack, so the trigger can't be met by an
        // item before it arrives.
        const StackItemInfo* const top = game.stack.TryPeek();
        if (!top || KnownObjectInfo{top->Type, top->ObjectStage} != *trigger.TopOfStack) return false;
    }
    if (trigger.ShopHasQuestTarget && std::ranges::none_of(game.bank.SmallItems(), [&](const SmallBankBundle* bundle) {
            return game.quests.IsQuestTarget(bundle->objectBundleItems.Type, bundle->objectBundleItems.stage);
        }))
        return false;
    if (!trigger.PiggyIsReady) return true;
    // Looks only at the first item with this addon. A board without one counts as ready.
    const auto isPiggy = [](auto& item) { return item->template Get<SpawnerMultiMergeableAddon>(); };
    const auto piggy = std::ranges::find_if(board.ObjectsList(), isPiggy);
    return piggy == board.ObjectsList().end() || !isPiggy(*piggy)->CooldownActive();
}

/// An event only counts for one trigger. Those with EventsIfNoSpace take it even if they are fulfilled already.
bool TutorialManager::CheckTriggers(Progress& tutorial, EventType event) const {
    const auto& wanted = tutorial.Step().Triggers;
    // Because of the break, two triggers that both list Tap need two taps. The result depends on
    // all flags, not on this event, so it stays true for later events once everything is
    // fulfilled.
    for (std::size_t i = 0; i < wanted.size(); ++i)
        if ((!tutorial.fulfilled[i] || !wanted[i].EventsIfNoSpace.empty()) && IsFulfilled(wanted[i], event)) {
            tutorial.fulfilled[i] = true;
            break;
        }
    return std::ranges::find(tutorial.fulfilled, false) == tutorial.fulfilled.end();
}

void TutorialManager::Dispatch(EventType event) {
    // Step 0 only starts the tutorial. Until its delay is over, the other tutorials still get events.
    const bool hasBegun = running && running->step > 0;
    // Events during a delay are lost for the running tutorial. With a delay of 0 this doesn't
    // happen, since HandleDueEvents ends the step before it sends the next event.
    if (hasBegun && stepEndsIn >= 0) return; // the step is completed
    if (event == EventType::Tap && LocksInput()) return;
    if (hasBegun) {
        if (!CheckTriggers(*running, event)) return;
        // Even a delay of 0 doesn't end the step here, but in the next EndCompletedSteps.
        stepEndsIn = running->Step().DelayBeforeStepComplete;
        return HideVisuals(running->Step());
    }
    // The check of running comes last on purpose: when one tutorial has begun, the others still
    // note the event in their flags, and BeginNext can start them later.
    for (Progress& tutorial : flows)
        if (&tutorial != running && !tutorial.isCompleted && CheckTriggers(tutorial, event) && !running)
            Begin(tutorial);
}

void TutorialManager::Begin(Progress& tutorial) {
    running = &tutorial;
    // Step 0 never goes through Enter. Only its delay runs and its HideVisuals is carried out; the
    // first step that changes the board is step 1.
    stepEndsIn = tutorial.Step().DelayBeforeStepComplete;
    HideVisuals(tutorial.Step());
}

void TutorialManager::HandleDueEvents(float seconds) {
    // Due events are moved to a list of their own, because Dispatch and EndCompletedSteps can add
    // events to the queue or erase some. Events that are added meanwhile wait for the next call.
    std::vector<EventType> due;
    for (Event& event : events)
        if ((event.remaining -= seconds) <= 0) due.push_back(event.type);
    std::erase_if(events, [](const Event& event) { return event.remaining <= 0; });
    for (const EventType event : due) {
        Dispatch(event);
        EndCompletedSteps(); // the next step gets the remaining events
    }
}

void TutorialManager::Tick(float seconds) {
    HandleDueEvents(seconds);
    shownFor += seconds;
    if (boxesOpenIn && (*boxesOpenIn -= seconds) <= 0) {
        boxesOpenIn.reset();
        game.board.UnlockBlockers();
    }
    // Must stop at exactly 0, because EndCompletedSteps compares with 0 and a negative value means
    // that no delay runs. With 0.25 left and a frame of 0.5 seconds, the result is 0 and not
    // -0.25.
    if (stepEndsIn > 0) stepEndsIn = std::max(0.0f, stepEndsIn - seconds);
    EndCompletedSteps();
}

/// Ends steps whose delay is over. A tutorial doesn't begin below a window, nor during a drag: dropping the item would
/// select it in place of the one that the tutorial speaks of.
void TutorialManager::EndCompletedSteps() {
    while (stepEndsIn == 0 && (running->step > 0 || (!IsCovered() && !game.control.MovingObject()))) EndStep();
}

void TutorialManager::EndStep() {
    // Cleared before the next step is entered; otherwise the loop in EndCompletedSteps would end
    // that one at once.
    stepEndsIn = -1;
    Progress& tutorial = *running;
    if (tutorial.IsLastStep()) return Complete(tutorial);
    Leave(tutorial.Step());
    const bool isBeginning = tutorial.step == 0;
    tutorial.GoTo(tutorial.step + 1);
    const TutorialItem item = tutorial.Step().TextOver;
    // The item may have been merged or removed since the tutorial was triggered, as the start can
    // be put off by windows and drags.
    const bool isItemGone = item != TutorialItem::None && !FindCell(item);
    const bool isEnergyBack = tutorial.flow.FlowID == EnergyFlow && game.board.HasEnergy();
    // Applies only to the beginning. Later steps go on even if their item is gone.
    if (isBeginning && (isItemGone || isEnergyBack)) { // waits for the next occasion
        // Also clears the flags. If they stayed fulfilled, BeginNext would pick this tutorial
        // again immediately.
        tutorial.GoTo(0);
        running = nullptr;
        return BeginNext();
    }
    UpdateBoardAndBank();
    Enter(tutorial.Step());
    Saving.Raise();
}

const TutorialStep* TutorialManager::CurrentStep() const {
    // Null in step 0, and also during the delay of a completed step.
    return running && running->step > 0 && stepEndsIn < 0 ? &running->Step() : nullptr;
}

bool TutorialManager::LocksInput() const {
    const TutorialStep* const step = EnteredStep();
    // A negative value locks for the whole step, 0 doesn't lock at all, and 2 locks for the first
    // two seconds after Enter.
    return step && (step->LocksInputFor < 0 || shownFor < step->LocksInputFor);
}

// --- what a step changes

template <class Change>
void TutorialManager::ForGenerators(const KnownObjectInfo& kind, Change&& change) const {
    // Items in bubbles are left out, and so are items of this kind that are no generators.
    for (auto& item : game.board.ObjectsList())
        if (item->Type == kind.type && item->Stage() == kind.stage && !item->IsBubbled())
            if (auto* generator = item->Get<GeneratorAddon>()) change(*generator);
}

void TutorialManager::Enter(const TutorialStep& step) {
    if (step.Logs == FlowMark::Start) Engine::Log::Message("enter action");
    shownFor = 0;
    BoardLogic& board = game.board;
    // Collects three kinds of exceptions: items by type and stage, cells to which something may be
    // moved, and cells from which it may be taken. They are passed on in one call.
    std::vector<ObjectsRestriction::BlockedObjectInfo> allowed;
    for (const TutorialStep::AllowedObject& object : step.OnlyObjects)
        allowed.push_back({.objectType = object.Type,
                           .stage = object.Stage,
                           .blockMovement = object.blockMovement,
                           .blockTap = object.blockTap});
    for (const TutorialCell& cell : step.OnlyInCells)
        allowed.push_back({.stage = -1, .positionAtBoardForIn = {{cell.X, cell.Y}}});
    for (const TutorialCell& cell : step.OnlyOutCells)
        allowed.push_back({.stage = -1, .positionAtBoardForOut = {{cell.X, cell.Y}}});
    // A step without exceptions has no restriction. The check is needed, since blocking everything
    // except an empty list would leave nothing to move.
    if (!allowed.empty()) board.Restriction.BlockEveryObjectExcept(allowed);
    if (!step.SpawnCells.empty()) {
        std::vector<ObjectsRestriction::Position> cells;
        for (const TutorialCell& cell : step.SpawnCells) cells.emplace_back(cell.X, cell.Y);
        board.Restriction.BlockEveryCellExcept(cells);
    }
    for (const TutorialStep::SpawnerWeights& weights : step.Weights)
        ForGenerators({weights.spawnerType, weights.stage},
                      [&](GeneratorAddon& generator) { generator.OverrideWeights(weights.targetWeights); });
    for (const KnownObjectInfo& kind : step.DisabledSpawners)
        ForGenerators(kind, [](GeneratorAddon& generator) {
            // Generators that can't be moved are not disabled. Leave needs no such check, because
            // it resets all of this kind.
            if (generator.ParentObject.CanMove()) generator.DisableSpawner();
        });
    if (const ObjectLogic* item = Find(step.Selects)) game.control.SetSelected(board.GetObjectById(item->RuntimeId));
    if (const ObjectLogic* freeItem = Find(step.FreeItem)) {
        // The price has to change before the bubble is selected, so that the selection shows 0.
        if (auto* bubble = freeItem->Get<BubbleAddon>()) bubble->SetBubblePoppingPrice(0);
        game.control.SetSelected(board.GetObjectById(freeItem->RuntimeId)); // shows its price
    }
    // Only sets the time; Tick opens the boxes when it is over. This timer isn't stopped by Leave,
    // so it can run on into the next steps.
    if (step.UnlocksBoxes) boxesOpenIn = board.Config.BattlePassBlockersAutoDestroyDelay;
    board.AutoUnlockBoxes = step.AutoUnlockBoxes;
    // Called for each step, also with an empty id, so that no bundle stays free from an earlier
    // one.
    game.bank.SetFreeBundle(step.FreeBundle);
    if (step.setScrollValueBeforeShopOpen) BundleIdToAutoScroll = step.ShopScrollsTo;
    // This is an ordinary event: it ends the step only if one of the triggers lists CompleteStep.
    if (step.CompletesAfter > 0) SendEventWithDelay(EventType::CompleteStep, step.CompletesAfter);
    if (step.StartsAlbum) OnEvent(EventType::AlbumReadyToOpen);
    // This and the check for sold-out bundles come last, because they can complete the running
    // tutorial. Leave is then called from within Enter, and must find all changes of the step in
    // place to take them back.
    if (!step.CompletesFlow.empty()) CompleteCertainTutorial(step.CompletesFlow);
    const bool isSoldOut = !step.ChecksBankItem.empty() && game.bank.AvailableHardBundleCount(step.ChecksBankItem) == 0;
    if (isSoldOut && IsShopTutorialActive()) CompleteCurrentTutorial();
}

void TutorialManager::HideVisuals(const TutorialStep& step) {
    // Happens as soon as the step is completed, before its delay. If a tutorial is ended early,
    // only Leave is called and nothing is destroyed.
    for (const KnownObjectInfo& kind : step.Destroys) Destroy(kind);
    if (step.resetOnHide) BundleIdToAutoScroll.clear();
}

void TutorialManager::Leave(const TutorialStep& step) {
    if (step.Logs != FlowMark::None) Engine::Log::Message("exit action");
    BoardLogic& board = game.board;
    board.Restriction.ReleaseAllBlockedObjects();
    board.Restriction.ReleaseAllBlockedCells();
    // Weights without needAutoReset outlast the step, until another step overrides them or
    // ResetGenerators is called.
    for (const TutorialStep::SpawnerWeights& weights : step.Weights)
        if (weights.needAutoReset)
            ForGenerators({weights.spawnerType, weights.stage},
                          [](GeneratorAddon& generator) { generator.ResetWeights(); });
    for (const KnownObjectInfo& kind : step.DisabledSpawners)
        ForGenerators(kind, [](GeneratorAddon& generator) { generator.ResetDisabling(); });
    if (step.UnlocksBoxesOnExit) boxesOpenIn = board.Config.BattlePassBlockersAutoDestroyDelay;
    board.AutoUnlockBoxes.reset();
    game.bank.SetFreeBundle("");
    if (step.resetOnHide) BundleIdToAutoScroll.clear(); // also if the tutorial is ended early
    // A step can end before its CompleteStep event is due. If the event stayed in the queue, it
    // could complete the next step too early.
    std::erase_if(events, [](const Event& event) { return event.type == EventType::CompleteStep; });
}

void TutorialManager::Destroy(const KnownObjectInfo& kind) {
    // Deletes one item at most, so two equal items need two entries. The loop must end right after
    // that, because the list has changed.
    for (auto& item : game.board.ObjectsList())
        if (item->Type == kind.type && item->Stage() == kind.stage && item->CanMove() && !item->IsBubbled())
            return game.board.DeleteObject(*item, {Departure::Kind::Deleted});
}

// --- items to which steps refer

const ObjectLogic* TutorialManager::Find(TutorialItem wanted) const {
    const auto& items = game.board.ObjectsList();
    if (wanted == TutorialItem::None) return nullptr;
    if (wanted == TutorialItem::Selected) return game.control.SelectedObject();
    if (wanted == TutorialItem::LastCreated) {
        // Searches from the end, as later items in the list are taken for the newer ones. Items
        // that are busy, hidden, in a bubble or not deletable are passed over in favour of an
        // older one.
        const auto last = std::find_if(items.rbegin(), items.rend(), [](auto& item) {
            return !item->Busy && !item->IsBubbled() && !item->Cell->ChildBlocker && item->CanBeDeleted();
        });
        return last == items.rend() ? nullptr : last->get();
    }
    for (auto& item : items) {
        if (item->Cell->ChildBlocker) continue; // still hidden
        if ((wanted == TutorialItem::Pig && item->Get<MultiMergeAddon>()) ||
            (wanted == TutorialItem::Accelerator && item->Get<RechargeAcceleratorAddon>()) ||
            (wanted == TutorialItem::Bubble && item->IsBubbled()))
            return item.get();
    }
    return nullptr;
}

const CellLogic* TutorialManager::FindCell(TutorialItem wanted) const {
    if (wanted == TutorialItem::Selected) return game.control.LastSelectedCell();
    const ObjectLogic* const item = Find(wanted);
    return item ? item->Cell : nullptr;
}

const ObjectLogic* TutorialManager::FindOfKind(ObjectType type) const {
    const auto& items = game.board.ObjectsList();
    // Takes the first item of this type in whatever state, even hidden or in a bubble. FindToTap
    // is stricter.
    const auto found = std::ranges::find(items, type, [](auto& item) { return item->Type; });
    return found == items.end() ? nullptr : found->get();
}

const ObjectLogic* TutorialManager::FindToTap(ObjectType type, bool needSpawner) const {
    for (auto& item : game.board.ObjectsList()) {
        // With needSpawner, only generators and accelerators are accepted; without it, any movable
        // item of this type outside a bubble.
        const bool reactsToTap = item->Get<GeneratorAddon>() || item->Get<RechargeAcceleratorAddon>();
        if (item->Type == type && item->CanMove() && !item->IsBubbled() && (reactsToTap || !needSpawner))
            return item.get();
    }
    return nullptr;
}

std::pair<const ObjectLogic*, const ObjectLogic*> TutorialManager::FindPair(ObjectType type, const Cells& outCells,
                                                                            const Cells& inCells) const {
    // Given cells limit the search and set its order; positions without a cell or an item are
    // skipped. An empty list stands for the whole board.
    const auto findItems = [&](const Cells& cells) {
        std::vector<const ObjectLogic*> found;
        for (const TutorialCell& position : cells)
            if (const CellLogic* cell = game.board.GetCell(position.X, position.Y); cell && cell->ChildObject)
                found.push_back(cell->ChildObject);
        if (cells.empty())
            for (auto& item : game.board.ObjectsList()) found.push_back(item.get());
        std::erase_if(found, [&](auto* item) { return item->Type != type || !item->Cell || item->Busy; });
        return found;
    };
    // Returns the first pair that fits, in the order of outCells and then inCells. The
    // restrictions of the step apply to the moved item, and both items must agree to the merge. If
    // there is none, both pointers are null.
    for (const ObjectLogic* from : findItems(outCells))
        if (from->CanMove() && !from->IsBubbled() && game.board.Restriction.IsObjectFreeForOut(*from))
            for (const ObjectLogic* to : findItems(inCells))
                if (to != from && to->CanMergeIn(*from) && from->CanMergeOut(*to)) return {from, to};
    return {};
}

} // namespace MergeGame
