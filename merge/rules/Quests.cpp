/*
 * Runs the quests of the merge board, from their start to the handing in of items and the choice
 * of what follows. CheckState() runs whenever the board reports a change. It starts automatic
 * quests that are due, counts the items for the active quests and reports those that have become
 * ready. Completing a quest goes through Complete(), which pays, takes the items, and lets
 * Advance() start the successor. The successor stays hidden until Tick() sees that the rewards are
 * no longer being shown. Until the first Tick(), reports of started quests are held back.
 */
#include "merge/rules/Quests.h"

#include "app/time/CheckedTime.h"
#include "base/Find.h"
#include "base/Text.h"
#include "engine/app/Log.h"
#include "merge/rules/Generators.h"
#include "merge/rules/QuestIdeas.h"

namespace MergeGame {

/// Removes references to missing chains, which were reported when the config was read.
void QuestsConfig::Loaded() {
    // Other methods dereference the chain of an entry and the pool of automatic quests without a
    // check, so entries lacking them must go here. Null entries in ChainsToTryStart are left, and
    // are skipped where that list is read.
    std::erase_if(QuestConfigs, [](auto& queue) { return !queue.QuestChainConfig; });
    for (auto& queue : QuestConfigs) std::erase(queue.CompletedChainsToStartCurrent, nullptr);
    std::erase_if(AllData, [](auto& data) {
        if (!data.questsPool) return true;
        const QuestItemType kind = data.questsPool->Kind;
        if (kind != QuestItemType::None) return false;
        Engine::Log::Error(Base::Format("generationType={0}", kind)); // there is no rule to choose such quests
        return true;
    });
}

QuestsManager::QuestsManager(BoardLogic& board, StackLogic& stack, const QuestsData* data)
    : board(board), stack(stack), config(*board.Config.Quests) {
    if (data) save = data->Save;
    // Must come before the loop below, because Start() takes an automatic quest straight from the
    // save, whether or not its items still exist in the config.
    DropOutdatedQuests();
    CorrectCooldowns();
    for (const QuestQueue& queue : config.QuestConfigs) {
        const QuestConfig& chain = *queue.QuestChainConfig;
        const auto info = std::ranges::find(save.QuestSaveInfos, chain.ChainID, &QuestsSave::QuestSaveInfo::ChainID);
        const bool isSaved = info != save.QuestSaveInfos.end();
        // For an ordinary chain the stage is then fitted to the present length. With a saved stage
        // of 7 and only 5 quests left in the config, the chain resumes at 4, its last quest. A
        // completed chain gets 5, for which Start() finds no quest.
        if (isSaved) progress[&chain] = {info->IsCompleted, std::max(0, info->CurrentStage)};
        // A chain may have become shorter or longer since the save. Automatic chains never end.
        if (const int questCount = static_cast<int>(chain.Targets.size());
            isSaved && chain.Kind == QuestItemType::Common)
            progress[&chain].stage =
                info->IsCompleted ? questCount : std::clamp(info->CurrentStage, 0, std::max(0, questCount - 1));
        // Only a game without saved data starts the first chain by itself. That start is reported,
        // while quests resumed from a save are not.
        const bool isFirst = !data && chain.ChainID == config.QuestConfigs.front().QuestChainConfig->ChainID;
        if ((isSaved && info->IsActive) || isFirst)
            Start(chain, isFirst ? StartSignal::AfterAdding : StartSignal::None);
    }
    connections += board.ObjectsStateChanged.Subscribe([this] { CheckState(); });
    CheckState();
}

// --- counting

bool QuestsManager::AvailableToCollect(const ObjectLogic& item, const QuestTarget& target) {
    return item.Type == target.Type && item.Stage() == target.Stage && !item.Cell->ChildBlocker && !item.IsBubbled();
}

bool QuestsManager::Quest::Wants(ObjectType type, int stage) const {
    return std::ranges::any_of(Stage.StageList,
                               [&](auto& target) { return target.Type == type && target.Stage == stage; });
}

bool QuestsManager::IsQuestTarget(ObjectType type, int stage) const {
    return std::ranges::any_of(active, [&](const Quest& quest) { return quest.Wants(type, stage); });
}

std::vector<KnownObjectInfo> QuestsManager::GetQuestsTargets() const {
    std::vector<KnownObjectInfo> targets;
    for (const Quest& quest : active) AddTargetsOf(*quest.Chain, targets);
    return targets;
}

std::vector<KnownObjectInfo> QuestsManager::GetTargetsWithPreviousChains() const {
    constexpr int MaxQuestsLeft = 5;
    std::vector<KnownObjectInfo> targets;
    for (const Quest& quest : active) {
        AddTargetsOf(*quest.Chain, targets);
        // The current quest counts as left: in a chain of 12, quest number 7 gives 5 and
        // qualifies, while number 6 gives 6 and does not.
        const int questsLeft = static_cast<int>(quest.Chain->Targets.size()) - quest.Number;
        const QuestQueue* const entry = questsLeft <= MaxQuestsLeft ? FindEntry(*quest.Chain) : nullptr;
        if (!entry) continue;
        for (auto& previousChain : entry->CompletedChainsToStartCurrent) AddTargetsOf(*previousChain, targets);
    }
    return targets;
}

void QuestsManager::AddTargetsOf(const QuestConfig& chain, std::vector<KnownObjectInfo>& targets) {
    for (const TargetStageList& stage : chain.Targets)
        for (const QuestTarget& target : stage.StageList) targets.push_back({target.Type, target.Stage});
}

std::vector<const CellLogic*> QuestsManager::GetTargetCells() const {
    std::vector<const CellLogic*> cells;
    const auto isFor = [](const ObjectLogic& item, const Quest& quest) {
        return !quest.IsHidden && std::ranges::any_of(quest.Stage.StageList, [&](const QuestTarget& target) {
            return AvailableToCollect(item, target);
        });
    };
    for (auto& item : board.ObjectsList())
        if (std::ranges::any_of(active, [&](const Quest& quest) { return isFor(*item, quest); }))
            cells.push_back(item->Cell);
    return cells;
}

void QuestsManager::CheckState() {
    // Comes first, so that quests started by it are counted in the same pass.
    RefreshAutoQuests();
    std::vector<std::string> nowReady;
    for (Quest& quest : active) {
        quest.IsReady = true;
        quest.FreeCounts.clear();
        for (const QuestTarget& target : quest.Stage.StageList) {
            const auto count = std::ranges::count_if(board.ObjectsList(),
                                                     [&](auto& item) { return AvailableToCollect(*item, target); });
            quest.FreeCounts.push_back(static_cast<int>(count));
            if (count < target.Count) quest.IsReady = false;
        }
        // Leaves the memory of ready quests untouched, so that a quest which is ready already is
        // still reported once it is visible and the game runs.
        if (!isRunning || quest.IsHidden) continue; // not shown yet
        auto& readyQuests = board.Memory.ReadyQuests;
        // Forgetting a quest that lacks items again lets BecameReady be raised anew when they
        // return. While it stays ready, emplace() finds the existing entry and nothing is raised.
        if (!quest.IsReady)
            readyQuests.erase({quest.ChainID(), quest.Number});
        else if (readyQuests.emplace(quest.ChainID(), quest.Number).second)
            nowReady.push_back(quest.ChainID());
    }
    Changed.Raise();
    // Handlers of these signals may change the active quests, so only ids are kept from the loop
    // above. Each quest is looked up again, skipped if it is gone, and passed on as a copy.
    for (const std::string& id : nowReady)
        if (const auto quest = std::ranges::find(active, id, &Quest::ChainID); quest != active.end())
            BecameReady.Raise(Quest(*quest));
}

// --- completing

bool QuestsManager::TryCompleteQuestByClick(const CellLogic& cell) {
    // An empty or blocked cell gives no item, and then the search, which dereferences the item, is
    // not run.
    const ObjectLogic* const item = cell.ChildBlocker ? nullptr : cell.ChildObject;
    const auto wantsIt = [item](const Quest& quest) { return quest.IsReady && quest.Wants(item->Type, item->Stage()); };
    const auto quest = item ? std::ranges::find_if(active, wantsIt) : active.end();
    return quest != active.end() && OnPressRequest(std::string(quest->ChainID()), &cell);
}

bool QuestsManager::CompleteQuest(const std::string& chainId, const CellLogic* required) {
    // Brings the readiness up to date before it is tested. This can also add quests to the active
    // ones, so the search has to come afterwards.
    CheckState();
    const auto found = std::ranges::find(active, chainId, &Quest::ChainID);
    if (found == active.end() || !found->IsReady) return false;
    Complete(*found, required);
    return true;
}

// Ignores IsReady, so CollectTargets() may find fewer items than the quest wants, and takes those.
void QuestsManager::CompleteByCheat(const std::string& chainId) {
    if (IsBusy()) return;
    const auto found = std::ranges::find(active, chainId, &Quest::ChainID);
    if (found != active.end()) Complete(*found, nullptr);
}

void QuestsManager::Complete(const Quest& quest, const CellLogic* required) {
    // Copies the quest, because the parameter refers to an element of the active quests, and that
    // list grows and shrinks below. From here on, only the copy may be used.
    Completion completion{quest, {}, {}};
    const Quest& completedQuest = completion.Done;
    ClaimRewards(completedQuest.Stage.Rewards);
    RewardsClaimed.Raise();
    completion.Items = CollectTargets(completedQuest, required);
    ++save.PassedQuestsCount;
    board.MarkChanged(); // even if the quest wanted nothing
    RefreshAutoQuests(); // first starts automatic quests that have waited for this one
    // The chain must leave the active quests before Advance() runs, since Start() refuses a chain
    // that is still among them.
    std::erase_if(active, [&](const Quest& other) { return other.Chain == completedQuest.Chain; });
    HandedIn.Raise(completedQuest);
    // Must be set before Advance(), because Start() copies it into IsHidden of the quests that
    // come next.
    isShowingRewards = true;
    completion.NextChainID = Advance(*completedQuest.Chain);
    QuestFinished.Raise(completion);
    CheckState();
    board.Happened.Raise(EventType::CompleteQuest, nullptr);
}

void QuestsManager::ClaimRewards(const QuestRewards& rewards) {
    if (rewards.EnergyRewardAmount > 0) board.Energy.AddReserved(rewards.EnergyRewardAmount, "quest", false);
    if (rewards.CamerasRewardAmount > 0) board.Cameras.AddReserved(rewards.CamerasRewardAmount, "quest", false);
    for (const QuestTarget& item : rewards.StackItemReward) stack.Push({item.Type, item.Stage, true});
}

std::vector<const ObjectLogic*> QuestsManager::CollectTargets(const Quest& quest, const CellLogic* required) {
    std::vector<const ObjectLogic*> taken;
    std::vector<QuestTarget> targets = quest.Stage.StageList;
    // Moves the target that the chosen item fits to the front, so that this kind of item comes
    // first in the returned list. The other targets keep their order.
    if (const ObjectLogic* const item = required ? required->ChildObject : nullptr) // is handed in first
        std::ranges::stable_partition(
            targets, [item](auto& target) { return target.Type == item->Type && target.Stage == item->Stage(); });
    for (const QuestTarget& target : targets) {
        std::vector<ObjectLogic*> suitable;
        for (auto& item : board.ObjectsList())
            if (AvailableToCollect(*item, target)) suitable.push_back(item.get());
        // Prefers generators with the longest remaining recharge, then the item that the player has chosen.
        std::ranges::stable_partition(suitable, [required](auto* item) { return item->Cell == required; });
        // The sort must be stable to keep the chosen item first among equals. If A and the chosen
        // B are not recharging and C is, the partition gives B, A, C and the sort C, B, A. A
        // target that wants two items then takes C and B.
        std::ranges::stable_sort(suitable, std::greater(), [](const ObjectLogic* item) {
            const auto* timed = item->Get<TimedGeneratorAddon>();
            return timed && timed->CooldownActive() ? timed->CooldownFinishTime().Ticks() : 0;
        });
        // A negative count is raised to 0 before the conversion, which would otherwise turn it
        // into a huge number and take all suitable items. If there are too few items, all of them
        // are taken.
        suitable.resize(std::min(suitable.size(), static_cast<std::size_t>(std::max(0, target.Count))));
        // Deletes only after the list of suitable items is complete, so the board's list is not
        // changed while it is being searched. The next target then searches what remains.
        for (ObjectLogic* item : suitable) {
            taken.push_back(item);
            board.DeleteObject(*item, {Departure::Kind::HandedIn});
        }
    }
    return taken;
}

// --- what comes next

void QuestsManager::RaiseStarted(const Quest& started) {
    // Before the first Tick() the quest is stored as a copy, and Tick() raises the signal for it
    // later.
    if (isRunning)
        QuestStarted.Raise(started);
    else
        unreported.push_back(started);
}

bool QuestsManager::Start(const QuestConfig& chain, StartSignal signal) {
    const auto isThis = [&](const Quest& quest) { return quest.Chain == &chain; };
    if (std::ranges::any_of(active, isThis)) return false;
    std::optional<TargetStageList> stage;
    // An automatic chain takes the quest that RefreshAutoQuests() has put into the save, not one
    // from its list by position. Without such a quest, nothing starts.
    if (chain.Kind != QuestItemType::Common)
        stage = save.AutoQuestsSaves[chain.Kind].savedQuest;
    else if (const auto index = static_cast<std::size_t>(progress[&chain].stage); index < chain.Targets.size())
        stage = chain.Targets[index];
    if (!stage) return false;
    // A separate copy, so that the signal after push_back() does not depend on where the list
    // keeps its elements.
    const Quest quest{&chain, *std::move(stage), progress[&chain].stage, {}, false, isShowingRewards};
    if (signal == StartSignal::BeforeAdding) RaiseStarted(quest);
    active.push_back(quest);
    if (signal == StartSignal::AfterAdding) RaiseStarted(quest);
    return true;
}

std::string QuestsManager::Advance(const QuestConfig& chain) {
    const AutoQuestsData* const automatic = chain.Kind == QuestItemType::Common ? nullptr : FindAuto(chain);
    if (automatic) {
        auto& state = save.AutoQuestsSaves[chain.Kind];
        // RefreshAutoQuests() chooses a new quest only when none is saved. Without this reset, the
        // completed one would start again.
        state.savedQuest.reset();
        ++progress[&chain].stage; // number of completed quests
        // The count goes up even for chains without cooldowns, because the increment is evaluated
        // first. With a minimum of 3, the third completed quest sets it back to 0 and starts the
        // cooldown.
        if (++state.passedInIterationCount >= automatic->minQuestsForCooldown && automatic->isCooldownAvailable) {
            state.passedInIterationCount = 0;
            state.isCooldownActive = true;
            state.cooldownFinishTime = board.Now() + Base::TimeSpan::FromSeconds(automatic->cooldown);
        }
        // Naming the chain here makes its next quest be reported before it is added. During a
        // cooldown the chain is passed over, so the search below does not find it.
        RefreshAutoQuests(&chain);
        if (std::ranges::find(active, &chain, &Quest::Chain) != active.end()) return chain.ChainID;
        if (!IsOnCooldown(chain.Kind)) {
            Engine::Log::Message("Hided for quest result");
            return "";
        }
        Engine::Log::Message(Base::Format("questItemType={0} is on cooldown", chain.Kind));
        // The quest that would come now is reported, too, though another one is chosen after the cooldown.
        if (auto next = GenerateQuest(chain, board, IsExistsInShop))
            RaiseStarted({&chain, *std::move(next), progress[&chain].stage});
        return "";
    }
    Progress& chainProgress = progress[&chain];
    // In a chain of 5 quests, completing number 3 gives 4 and starts the last one. Completing
    // number 4 gives 5, and the chain is over.
    if (++chainProgress.stage < static_cast<int>(chain.Targets.size())) {
        Start(chain, StartSignal::BeforeAdding);
        return chain.ChainID;
    }
    // Must be set before PrepareNextChains(), which tests the completion of earlier chains. That
    // call may also clear the whole progress map, so this reference must not be used after it.
    chainProgress.isCompleted = true;
    std::vector<const QuestConfig*> started;
    // All followers are added without a signal first, so that handlers see the complete set of
    // active quests when the first one is reported.
    for (const QuestConfig* follower : PrepareNextChains(chain))
        if (Start(*follower, StartSignal::None))
            started.push_back(follower);
        else
            Engine::Log::Error(Base::Format("Couldn't add chainsToStart={0} to chains", follower->ChainID));
    if (started.empty()) return "";
    // The chain that takes this place is reported last.
    std::ranges::rotate(started, started.begin() + 1);
    for (const QuestConfig* startedChain : started)
        RaiseStarted(Quest(*std::ranges::find(active, startedChain, &Quest::Chain)));
    return started.back()->ChainID;
}

const QuestQueue* QuestsManager::FindEntry(const QuestConfig& chain) const {
    for (const QuestQueue& queue : config.QuestConfigs)
        if (queue.QuestChainConfig.get() == &chain) return &queue;
    return nullptr;
}

QuestsManager::Progress QuestsManager::ProgressOf(const QuestConfig& chain) const {
    const auto found = progress.find(&chain);
    return found == progress.end() ? Progress() : found->second;
}

std::vector<const QuestConfig*> QuestsManager::PrepareNextChains(const QuestConfig& completed) {
    std::vector<const QuestConfig*> next;
    const QuestQueue* const done = FindEntry(completed);
    if (!done) return next;
    for (auto& candidate : done->ChainsToTryStart) {
        const QuestQueue* const entry = candidate ? FindEntry(*candidate) : nullptr;
        if (!entry) continue;
        // An empty list of required chains counts as fulfilled. A chain that resets its own
        // completion is started even if required chains are not completed.
        const bool canStart = std::ranges::all_of(entry->CompletedChainsToStartCurrent, [&](auto& previousChain) {
            return ProgressOf(*previousChain).isCompleted;
        });
        if (canStart || entry->ResetCompletionOnStart) next.push_back(candidate.get());
    }
    // Resets only after all candidates have been judged. Otherwise a chain that clears all
    // progress could make a later candidate look as if its required chains were not completed.
    for (const QuestConfig* chain : next) {
        const QuestQueue& entry = *FindEntry(*chain);
        if (entry.ResetCompletionOnStart) progress[chain] = {};
        if (entry.ResetAllCompletionOnStart) progress.clear();
    }
    return next;
}

std::vector<const QuestConfig*> QuestsManager::CanStartOverOneChain(const QuestConfig& completed) const {
    const auto isOver = [&](const std::shared_ptr<QuestConfig>& previousChain) {
        const Progress chainProgress = ProgressOf(*previousChain);
        // Treats the last quest of the given chain as done already: with 5 quests, stage 4 gives 5
        // and counts as over. This lets callers ask before the chain is completed.
        const bool isOnLast = chainProgress.stage + 1 >= static_cast<int>(previousChain->Targets.size());
        return chainProgress.isCompleted || (previousChain.get() == &completed && isOnLast);
    };
    std::vector<const QuestConfig*> next;
    if (const QuestQueue* const done = FindEntry(completed))
        for (auto& candidate : done->ChainsToTryStart)
            if (const QuestQueue* const entry = candidate ? FindEntry(*candidate) : nullptr;
                entry && std::ranges::all_of(entry->CompletedChainsToStartCurrent, isOver))
                next.push_back(candidate.get());
    return next;
}

// --- automatic quests

void QuestsManager::DropOutdatedQuests() {
    const auto isKnown = [this](const QuestTarget& target) { return board.Config.Has(target.Type, target.Stage); };
    for (const AutoQuestsData& data : config.AllData) {
        const auto saved = save.AutoQuestsSaves.find(data.questsPool->Kind);
        if (saved == save.AutoQuestsSaves.end() || !saved->second.savedQuest) continue;
        const bool isQueued = std::ranges::find(config.QuestConfigs, data.questsPool, &QuestQueue::QuestChainConfig) !=
                              config.QuestConfigs.end();
        // Drops only the quest. The cooldown and the count of completed quests stay in the save.
        if (!isQueued || !std::ranges::all_of(saved->second.savedQuest->StageList, isKnown))
            saved->second.savedQuest.reset();
    }
}

const AutoQuestsData* QuestsManager::FindAuto(const QuestConfig& chain) const {
    for (const AutoQuestsData& data : config.AllData)
        if (data.questsPool.get() == &chain) return &data;
    return nullptr;
}

bool QuestsManager::IsOnCooldown(QuestItemType kind) const {
    const auto state = save.AutoQuestsSaves.find(kind);
    // The end itself no longer belongs to the cooldown. Tick() uses the matching comparison, so at
    // that moment both treat it as over.
    return state != save.AutoQuestsSaves.end() && state->second.isCooldownActive &&
           state->second.cooldownFinishTime > board.Now();
}

void QuestsManager::CorrectCooldowns() {
    for (const AutoQuestsData& automatic : config.AllData)
        if (const auto state = save.AutoQuestsSaves.find(automatic.questsPool->Kind);
            state != save.AutoQuestsSaves.end())
            Dodi::CorrectSavedTime(state->second.cooldownFinishTime, board.Now(),
                                   Base::TimeSpan::FromSeconds(automatic.cooldown));
}

void QuestsManager::RefreshAutoQuests(const QuestConfig* continued) {
    for (const AutoQuestsData& data : config.AllData) {
        const QuestConfig& chain = *data.questsPool;
        const bool canStart = save.PassedQuestsCount >= data.minQuestsForStart &&
                              board.Host.CurrentProgressLevel() >= data.minBattlePassLevelForStart;
        if (chain.Kind == QuestItemType::Common) { // its quests have a fixed order
            // Start() refuses a chain that is active already, so this may run on every refresh.
            if (canStart && !progress[&chain].isCompleted) Start(chain, StartSignal::AfterAdding);
            continue;
        }
        // The shop, on which these depend, is only known once the game runs.
        if (IsOnCooldown(chain.Kind) || (chain.Kind == QuestItemType::Paywalls && !isRunning)) continue;
        const auto saved = save.AutoQuestsSaves.find(chain.Kind);
        const bool isNew = saved == save.AutoQuestsSaves.end() || !saved->second.savedQuest;
        // Chooses a quest even if the chain may not start yet, and keeps that choice through later
        // refreshes. It is not part of the save until the chain may start, so a reloaded game
        // chooses again.
        if (isNew && !plannedQuests.contains(&chain))
            if (auto planned = GenerateQuest(chain, board, IsExistsInShop)) plannedQuests[&chain] = *std::move(planned);
        if (!canStart) continue;
        // Moves the choice into the save, from which Start() reads it. The node is empty if
        // nothing was planned, and then the saved quest stays as it is.
        if (const auto planned = plannedQuests.extract(&chain))
            save.AutoQuestsSaves[chain.Kind].savedQuest = planned.mapped();
        // A quest that was in the save before this call is not new to the player, so it starts
        // without a signal.
        Start(chain, !isNew                ? StartSignal::None
                     : &chain == continued ? StartSignal::BeforeAdding
                                           : StartSignal::AfterAdding);
    }
}

void QuestsManager::Tick() {
    // The flag is set before the stored quests are reported, so quests that start from their
    // handlers are reported directly. The check that follows can now remember ready quests and
    // choose those that depend on the shop.
    if (!std::exchange(isRunning, true)) {
        for (const Quest& quest : std::exchange(unreported, {})) QuestStarted.Raise(quest);
        CheckState();
    }
    if (isShowingRewards && !IsBusy()) {
        // Cleared before CheckState(), so that quests started by it are visible at once. The same
        // check reports the revealed quests that are ready, before RewardsShown is raised.
        isShowingRewards = false;
        for (Quest& quest : active) quest.IsHidden = false;
        CheckState();
        RewardsShown.Raise();
    }
    // Runs before the comparison below, so that a clock changed during the game is taken into
    // account before a cooldown is ended.
    CorrectCooldowns();
    bool hasCooldownEnded = false;
    for (auto& [kind, state] : save.AutoQuestsSaves)
        if (state.isCooldownActive && state.cooldownFinishTime <= board.Now()) {
            state.isCooldownActive = false;
            state.cooldownFinishTime = {};
            hasCooldownEnded = true;
        }
    if (!hasCooldownEnded) return;
    CheckState();
    board.MarkChanged();
}

QuestsData QuestsManager::CollectData() const {
    QuestsData data{save};
    // The list in the save is not updated during play, so it is built anew from the progress and
    // the active quests. Chains without any progress are written too, with stage 0.
    data.Save.QuestSaveInfos.clear();
    for (const QuestQueue& queue : config.QuestConfigs) {
        const QuestConfig* const chain = queue.QuestChainConfig.get();
        const Progress chainProgress = ProgressOf(*chain);
        const bool isActive = std::ranges::any_of(active, [&](const Quest& quest) { return quest.Chain == chain; });
        data.Save.QuestSaveInfos.push_back({chain->ChainID, isActive, chainProgress.stage, chainProgress.isCompleted});
    }
    return data;
}

} // namespace MergeGame
