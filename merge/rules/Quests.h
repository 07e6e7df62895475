#pragma once

#include "merge/rules/Stack.h"

namespace MergeGame {

/// Quests of the merge board. Each wants certain items from the board and gives rewards for them. Quests come in
/// chains, one after the other.
class QuestsManager {
public:
    struct Quest {
        const QuestConfig* Chain;
        TargetStageList Stage;
        int Number = 0;              // position in its chain
        std::vector<int> FreeCounts; // items on the board, for each target
        bool IsReady = false;
        bool IsHidden = false; // the rewards of the quest before it are still being shown

        const std::string& ChainID() const { return Chain->ChainID; }
        bool Wants(ObjectType type, int stage) const;
    };
    /// Completed quest, for its animation. The player has got the rewards already, but they are reserved: the animation
    /// must release them.
    struct Completion {
        Quest Done;
        std::vector<const ObjectLogic*> Items; // that were handed in
        /// Chain whose quest takes the place of this one, or empty.
        std::string NextChainID;
    };

    /// Without `data` from a save, everything starts from the beginning.
    QuestsManager(BoardLogic& board, StackLogic& stack, const QuestsData* data);

    /// Raised when quests have started or ended, or when the number of their items on the board may have changed.
    Base::Signal<> Changed;
    /// Not raised for quests that are active in the save already.
    Base::Signal<const Quest&> QuestStarted;
    /// Raised when the board has all items for a quest. Not repeated when the player comes back to the board.
    Base::Signal<const Quest&> BecameReady;
    /// Raised when the player has got the rewards of a quest, while it is still active.
    Base::Signal<> RewardsClaimed;
    /// Raised when the items of a quest were handed in, before the next quest starts.
    Base::Signal<const Quest&> HandedIn;
    Base::Signal<const Completion&> QuestFinished;
    /// Raised when the animations of a finished quest are over, and the next one is shown.
    Base::Signal<> RewardsShown;

    const std::vector<Quest>& ActiveQuests() const { return active; }
    int PassedQuestsCount() const { return save.PassedQuestsCount; }
    bool IsQuestTarget(ObjectType type, int stage) const;
    /// Returns the targets of all quests in the active chains.
    std::vector<KnownObjectInfo> GetQuestsTargets() const;
    /// Like GetQuestsTargets(). For a chain with at most five quests left, also includes the chains that had to be
    /// completed before it.
    std::vector<KnownObjectInfo> GetTargetsWithPreviousChains() const;
    /// Returns the chains that can start after `completed`, which may still be at its last quest.
    std::vector<const QuestConfig*> CanStartOverOneChain(const QuestConfig& completed) const;
    /// Returns the cells of all items that could be handed in for visible quests.
    std::vector<const CellLogic*> GetTargetCells() const;

    /// Completes a quest. Returns false if there is no such quest, or if items are missing. If several items would do,
    /// the one in `required` is preferred.
    bool CompleteQuest(const std::string& chainId, const CellLogic* required = nullptr);
    /// For developers: completes a quest with the items that there are.
    void CompleteByCheat(const std::string& chainId);
    /// Called when the player presses the button of a quest. Does nothing while the rewards of another quest are shown.
    bool OnPressRequest(const std::string& chainId, const CellLogic* required = nullptr) {
        return !IsBusy() && CompleteQuest(chainId, required);
    }
    /// Set by the view: true while the rewards of a quest are shown.
    std::function<bool()> IsBusy = [] { return false; };
    /// Completes the quest that is ready and wants the item in this cell.
    bool TryCompleteQuestByClick(const CellLogic& cell);

    /// Set by the owner: true if the shop sells such an item now.
    std::function<bool(ObjectType type, int stage)> IsExistsInShop = [](auto...) { return false; };

    void Tick();
    QuestsData CollectData() const;

private:
    struct Progress {
        bool isCompleted = false;
        int stage = 0;
    };

    static bool AvailableToCollect(const ObjectLogic& item, const QuestTarget& target);
    void Complete(const Quest& quest, const CellLogic* required);
    /// When Start() raises QuestStarted: before or after it adds the quest to the active ones, or not at all. Handlers
    /// report the active quests, and a quest that follows another one must not be among them yet.
    enum class StartSignal : std::uint8_t { BeforeAdding, AfterAdding, None };
    /// Returns false if the chain is active already, or has no quest to start.
    bool Start(const QuestConfig& chain, StartSignal signal);
    void RaiseStarted(const Quest& started);
    /// Starts what follows a completed quest of this chain. Returns the id of the chain whose quest takes its place, or
    /// an empty text.
    std::string Advance(const QuestConfig& chain);
    /// Returns the chains that start after `completed`. If their configs say so, resets their own progress, or that of
    /// all chains.
    std::vector<const QuestConfig*> PrepareNextChains(const QuestConfig& completed);
    const QuestQueue* FindEntry(const QuestConfig& chain) const;
    Progress ProgressOf(const QuestConfig& chain) const;
    static void AddTargetsOf(const QuestConfig& chain, std::vector<KnownObjectInfo>& targets);
    /// Takes the items that a quest wants off the board, and returns them.
    std::vector<const ObjectLogic*> CollectTargets(const Quest& quest, const CellLogic* required);
    void ClaimRewards(const QuestRewards& rewards);

    /// Removes automatic quests of the save whose chain is not used any more, or that want unknown items.
    void DropOutdatedQuests();
    const AutoQuestsData* FindAuto(const QuestConfig& chain) const;
    bool IsOnCooldown(QuestItemType kind) const;
    /// Corrects the ends of cooldowns if the clock has been changed since they were set.
    void CorrectCooldowns();
    /// Starts automatic quests whose time has come. `continued` is a chain that has just completed a quest: its next
    /// one is reported like that of an ordinary chain.
    void RefreshAutoQuests(const QuestConfig* continued = nullptr);
    /// Updates all quests, and raises the signals about their state.
    void CheckState();

    BoardLogic& board;
    StackLogic& stack;
    const QuestsConfig& config;
    Base::Connections connections;
    std::vector<Quest> active;
    std::vector<Quest> unreported; // started before anything could subscribe
    bool isRunning = false, isShowingRewards = false;
    std::map<const QuestConfig*, Progress> progress;
    QuestsSave save; // only the automatic quests and the count are kept up to date
    /// Automatic quests that were chosen before they may start.
    std::map<const QuestConfig*, TargetStageList> plannedQuests;
};

} // namespace MergeGame
