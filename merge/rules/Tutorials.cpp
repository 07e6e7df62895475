#include "merge/rules/Tutorials.h"

#include "merge/rules/Generators.h"

namespace MergeGame {

void TutorialTrigger::Describe(Base::Fields& f) {
    f("Events", Events)("EventsIfNoSpace", EventsIfNoSpace)("EventsAnyway", EventsAnyway);
    f("Energy", Energy)("Cameras", Cameras)("Coins", Coins)("QuestsPassed", QuestsPassed);
    f("BattlePassLevel", BattlePassLevel)("TopOfStack", TopOfStack);
    f("ShopHasQuestTarget", ShopHasQuestTarget)("PiggyIsReady", PiggyIsReady);
}

void TutorialStep::Describe(Base::Fields& f) {
    f("Triggers", Triggers)("delayBeforeStepComplete", DelayBeforeStepComplete)("Text", Text);
    f("Hand", Hand)("HandObject", HandObject)("HandPlace", HandPlace);
    f("Places", Places)("Cells", Cells)("Item", Item)("IsDark", IsDark);
    f("OnlyObjects", OnlyObjects)("SpawnCells", SpawnCells)("Weights", Weights)("DisabledSpawner", DisabledSpawner);
    f("Selects", Selects)("IsBubbleFree", IsBubbleFree)("UnlocksBoxes", UnlocksBoxes)("CompletesFlow", CompletesFlow);
}

// --- progress

void TutorialManager::Progress::GoTo(std::size_t newStep) {
    step = newStep;
    triggers.assign(step < flow.Steps.size() ? Step().Triggers.size() : 0, false);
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
        added.isCompleted =
            (info != infos.end() && info->IsCompleted) || (flow.FlowID == MainFlow && saved->IsMainTutorialCompleted);
    }
    // Who has begun to play before there was a tutorial needs none.
    if (!saved && game.quests.PassedQuestsCount() > 0) CompleteCertainTutorial(MainFlow);
    for (Progress& flow : flows) {
        const auto step = static_cast<std::size_t>(saved ? std::max(0, saved->Save.ActiveFlowStep) : 0);
        if (!saved || flow.isCompleted || flow.flow.FlowID != saved->Save.ActiveFlowID || step == 0 ||
            step >= flow.flow.Steps.size())
            continue;
        running = &flow;
        flow.GoTo(step);
        Enter(flow.Step());
    }
    Refresh();
    connections += game.board.Happened.Subscribe([this](EventType event, const ObjectLogic*) { OnEvent(event); });
}

void TutorialManager::Refresh() { game.board.IsMainTutorialCompleted = IsTutorialComplete(MainFlow); }

bool TutorialManager::IsTutorialComplete(std::string_view id) const {
    return std::ranges::none_of(flows, [&](auto& flow) { return flow.flow.FlowID == id && !flow.isCompleted; });
}

void TutorialManager::Complete(Progress& flow) {
    flow.isCompleted = true;
    if (running == &flow) {
        Leave(flow.Step());
        running = nullptr;
        left = -1;
    }
    Refresh();
    Saving.Raise();
}

void TutorialManager::CompleteCertainTutorial(std::string_view id) {
    for (Progress& flow : flows)
        if (flow.flow.FlowID == id && !flow.isCompleted) Complete(flow);
}

TutorialsData TutorialManager::CollectData() const {
    TutorialsData data;
    // The last step is done, and only its delay is left.
    const bool isEnding = running && left >= 0 && running->step + 1 == running->flow.Steps.size();
    for (const Progress& flow : flows)
        data.Save.TutorStepInfos.push_back({flow.flow.FlowID, flow.isCompleted || (isEnding && &flow == running)});
    if (running && !isEnding && running->flow.CanContinueAfterSave) {
        data.Save.ActiveFlowID = running->flow.FlowID;
        data.Save.ActiveFlowStep = static_cast<int>(running->step) + (left >= 0 ? 1 : 0);
    }
    data.IsMainTutorialCompleted = IsTutorialComplete(MainFlow);
    return data;
}

// --- events

bool TutorialManager::Holds(const TutorialTrigger& trigger, EventType event) const {
    const auto isIn = [event](const std::vector<EventType>& list) {
        return std::ranges::find(list, event) != list.end();
    };
    if (isIn(trigger.EventsAnyway)) return true;
    BoardLogic& board = game.board;
    const bool isFull = !trigger.EventsIfNoSpace.empty() && std::ranges::none_of(board.AllCells(), [&](auto* cell) {
        return cell->IsEmpty() && board.Restriction.IsCellAvailable(*cell);
    });
    if (!isIn(isFull ? trigger.EventsIfNoSpace : trigger.Events)) return false;
    if (board.Energy.Amount() < trigger.Energy || board.Cameras.Amount() < trigger.Cameras ||
        board.Coins.Amount() < trigger.Coins || game.quests.PassedQuestsCount() < trigger.QuestsPassed ||
        board.Host.CurrentProgressLevel() < trigger.BattlePassLevel)
        return false;
    if (trigger.TopOfStack) {
        const StackItemInfo* const top = game.stack.TryPeek();
        if (!top || KnownObjectInfo{top->Type, top->ObjectStage} != *trigger.TopOfStack) return false;
    }
    if (trigger.ShopHasQuestTarget && std::ranges::none_of(game.bank.SmallItems(), [&](const SmallBankBundle* bundle) {
            return game.quests.IsQuestTarget(bundle->objectBundleItems.Type, bundle->objectBundleItems.stage);
        }))
        return false;
    return !trigger.PiggyIsReady || std::ranges::none_of(board.ObjectsList(), [](auto& item) {
        const auto* piggy = item->template Get<SpawnerMultiMergeableAddon>();
        return piggy && piggy->CooldownActive();
    });
}

/// One event is good for one trigger.
bool TutorialManager::Hear(Progress& flow, EventType event) const {
    const auto& wanted = flow.Step().Triggers;
    for (std::size_t i = 0; i < wanted.size(); ++i)
        if (!flow.triggers[i] && Holds(wanted[i], event)) {
            flow.triggers[i] = true;
            break;
        }
    return std::ranges::find(flow.triggers, false) == flow.triggers.end();
}

void TutorialManager::Dispatch(EventType event) {
    if (left >= 0) return; // the step is done
    if (running) {
        if (Hear(*running, event)) left = running->Step().DelayBeforeStepComplete;
        return;
    }
    for (Progress& flow : flows) {
        if (flow.isCompleted || !Hear(flow, event)) continue;
        running = &flow;
        left = flow.Step().DelayBeforeStepComplete;
        return;
    }
}

void TutorialManager::Tick(float seconds) {
    for (const EventType event : std::exchange(events, {})) Dispatch(event);
    if (left < 0) return;
    left -= seconds;
    if (left <= 0) EndStep();
}

void TutorialManager::EndStep() {
    left = -1;
    Progress& flow = *running;
    if (flow.step + 1 == flow.flow.Steps.size()) return Complete(flow);
    if (flow.step > 0) Leave(flow.Step());
    flow.GoTo(flow.step + 1);
    Enter(flow.Step());
    Saving.Raise();
}

const TutorialStep* TutorialManager::CurrentStep() const {
    return running && running->step > 0 && left < 0 ? &running->Step() : nullptr;
}

// --- what a step changes

void TutorialManager::Enter(const TutorialStep& step) {
    BoardLogic& board = game.board;
    if (!step.OnlyObjects.empty()) {
        std::vector<ObjectsRestriction::BlockedObjectInfo> allowed;
        for (auto& [type, stage, blockMovement, blockTap] : step.OnlyObjects)
            allowed.push_back({type, stage, {}, {}, blockMovement, blockTap});
        board.Restriction.BlockEveryObjectExcept(allowed);
    }
    if (!step.SpawnCells.empty()) {
        std::vector<ObjectsRestriction::Position> cells;
        for (const TutorialCell& cell : step.SpawnCells) cells.emplace_back(cell.X, cell.Y);
        board.Restriction.BlockEveryCellExcept(cells);
    }
    for (auto& item : board.ObjectsList())
        if (auto* generator = item->Get<GeneratorAddon>()) {
            if (!step.Weights.empty()) generator->OverrideWeights(step.Weights);
            if (item->Type == step.DisabledSpawner) generator->DisableSpawner();
        }
    if (const ObjectLogic* item = Find(step.Selects)) game.control.SetSelected(board.GetObjectById(item->RuntimeId));
    if (const ObjectLogic* item = step.IsBubbleFree ? Find(TutorialItem::Bubble) : nullptr)
        item->Get<BubbleAddon>()->SetBubblePoppingPrice(0);
    if (step.UnlocksBoxes) board.UnlockBlockers();
    if (!step.CompletesFlow.empty()) CompleteCertainTutorial(step.CompletesFlow);
}

void TutorialManager::Leave(const TutorialStep& step) {
    BoardLogic& board = game.board;
    board.Restriction.ReleaseAllBlockedObjects();
    board.Restriction.ReleaseAllBlockedCells();
    for (auto& item : board.ObjectsList())
        if (auto* generator = item->Get<GeneratorAddon>()) {
            if (!step.Weights.empty()) generator->ResetWeights();
            generator->ResetDisabling();
        }
}

// --- what steps point at

const ObjectLogic* TutorialManager::Find(TutorialItem wanted) const {
    if (wanted == TutorialItem::None) return nullptr;
    if (wanted == TutorialItem::Selected) return game.control.SelectedObject();
    for (auto& item : game.board.ObjectsList())
        if ((wanted == TutorialItem::Pig && item->Get<MultiMergeAddon>()) ||
            (wanted == TutorialItem::Accelerator && item->Get<RechargeAcceleratorAddon>()) ||
            (wanted == TutorialItem::Bubble && item->IsBubbled()))
            return item.get();
    return nullptr;
}

const ObjectLogic* TutorialManager::FindToTap(ObjectType type) const {
    for (auto& item : game.board.ObjectsList())
        if (item->Type == type && item->CanMove() && !item->IsBubbled()) return item.get();
    return nullptr;
}

std::pair<const ObjectLogic*, const ObjectLogic*> TutorialManager::FindPair(ObjectType type) const {
    std::pair<const ObjectLogic*, const ObjectLogic*> found;
    const auto& items = game.board.ObjectsList();
    for (auto& from : items) {
        if (from->Type != type || !from->CanMove() || from->IsBubbled() || from->Busy) continue;
        for (auto& to : items) {
            if (to == from || to->Busy || to->Type != type || !to->CanMergeIn(*from) || !from->CanMergeOut(*to))
                continue;
            if (!to->Cell->ChildBlocker) return {from.get(), to.get()};
            if (!found.first) found = {from.get(), to.get()}; // lies in a web
        }
    }
    return found;
}

} // namespace MergeGame
