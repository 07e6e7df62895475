#pragma once

#include "merge/rules/Stack.h"

namespace MergeGame {

/// What the people of the house ask the player for. A quest is done with items from the board, and the next of its
/// chain waits behind the others.
class QuestsManager {
public:
    struct Quest {
        const QuestConfig* Chain;
        TargetStageList Stage;
        int Number = 0;              // in its chain
        std::vector<int> FreeCounts; // of each target: what lies on the board
        bool IsReady = false;
        bool IsAwaited = false; // follows one that the player still sees being paid

        const std::string& ChainID() const { return Chain->ChainID; }
        bool Wants(ObjectType type, int stage) const;
    };
    /// What has become of a quest, for those who show it. The rewards are the player's already, but reserved: whoever
    /// shows how they fly releases them.
    struct Completion {
        Quest Done;
        std::vector<const ObjectLogic*> Items; // that were handed in
        /// The chain that has taken its place; empty when nobody has.
        std::string NextChainID;
    };

    /// Without data everything begins.
    QuestsManager(BoardLogic& board, StackLogic& stack, const QuestsData* data);

    /// Quests have come or gone, or the board has more or less of what they want.
    Base::Signal<> Changed;
    Base::Signal<const Quest&> QuestStarted;
    /// Once, also when the player comes back to it.
    Base::Signal<const Quest&> BecameReady;
    /// What it brings is the player's, and it is still there.
    Base::Signal<> RewardsClaimed;
    /// Has been handed in, and nothing has taken its place yet.
    Base::Signal<const Quest&> HandedIn;
    Base::Signal<const Completion&> QuestFinished;
    /// Raised when the animations of a finished quest are over, and the next one is shown.
    Base::Signal<> Paid;

    const std::vector<Quest>& ActiveQuests() const { return active; }
    int PassedQuestsCount() const { return save.PassedQuestsCount; }
    bool IsQuestTarget(ObjectType type, int stage) const;
    /// Of all quests in the chains that are under way.
    std::vector<KnownObjectInfo> GetQuestsTargets() const;
    /// And of a chain that has come near its end also of those that had to come before it.
    std::vector<KnownObjectInfo> CollectTargetsInWindow() const;
    /// What could begin with the end of this chain, which may be on its last quest still.
    std::vector<const QuestConfig*> CanStartOverOneChain(const QuestConfig& completed) const;
    /// The cells of all items that could be handed in, for quests that the player sees.
    std::vector<const CellLogic*> GetTargetCells() const;

    /// False when there is no such quest, or the board lacks something. Of several items the one in `required` goes.
    bool CompleteQuest(const std::string& chainId, const CellLogic* required = nullptr);
    /// With what there is, for developers.
    void CompleteByCheat(const std::string& chainId);
    /// By a press. While the player still sees how the last one is paid, nothing happens.
    bool OnPressRequest(const std::string& chainId, const CellLogic* required = nullptr) {
        return !IsBusy() && CompleteQuest(chainId, required);
    }
    std::function<bool()> IsBusy = [] { return false; };
    /// The quest that is ready and wants what stands here.
    bool TryCompleteQuestByClick(const CellLogic& cell);

    /// Whether the shop sells it at the moment.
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
    /// When others hear of it. They report which quests are under way, and what follows another one is not to be among
    /// those yet. `Later`: whoever starts it tells them.
    enum class Told : std::uint8_t { Before, Then, Later };
    /// False when it is under way already, or has nothing to ask for.
    bool Start(const QuestConfig& chain, Told told);
    void Tell(const Quest& started);
    std::string Advance(const QuestConfig& chain);
    std::vector<const QuestConfig*> GetNextChains(const QuestConfig& completed);
    const QuestQueue* FindEntry(const QuestConfig& chain) const;
    Progress ProgressOf(const QuestConfig& chain) const;
    static void AddTargetsOf(const QuestConfig& chain, std::vector<KnownObjectInfo>& all);
    void CollectTargetsOf(const QuestConfig& chain, int window, int depth, std::vector<KnownObjectInfo>& all) const;
    std::vector<const ObjectLogic*> CollectTargets(const Quest& quest, const CellLogic* required);
    void ClaimRewards(const QuestRewards& rewards);

    /// An automatic quest of the save goes on when its chain is queued, and everybody still knows what it wants.
    void ForgetOldQuests();
    const AutoQuestsData* FindAuto(const QuestConfig& chain) const;
    bool IsOnCooldown(QuestItemType kind) const;
    /// The next quest of a chain that `goesOn` is told of as that of an ordinary one.
    void RefreshAutoQuests(const QuestConfig* goesOn = nullptr);
    /// Sees to it that everybody knows how things are.
    void CheckState();

    BoardLogic& board;
    StackLogic& stack;
    const QuestsConfig& config;
    Base::Connections connections;
    std::vector<Quest> active;
    std::vector<Quest> untold; // have begun before anybody could listen
    bool isRunning = false, isPaying = false;
    std::map<const QuestConfig*, Progress> progress;
    QuestsSave save; // the automatic quests and the count
    /// Thought up before their time has come.
    std::map<const QuestConfig*, TargetStageList> ideas;
};

} // namespace MergeGame
