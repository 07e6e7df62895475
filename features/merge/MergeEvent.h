#pragma once

#include "app/economy/Consumables.h"
#include "features/merge/MergeFeatureConfig.h"

namespace Dodi {

/// Record of one merge event: the player's board, progress and purchases.
struct MergeEventSave {
    MergeEventSave() = default;
    /// Record of an event that begins now, with its initial board.
    MergeEventSave(const EventConfig& config, MergeGame::MergeSaveData board, Base::DateTime now);
    /// Takes over purchases and gifts that never reached the board of another event.
    void TakeOver(MergeEventSave& previous);
    /// True if the event was ended before its start, because the device's clock had been ahead. The player continues it
    /// when its time comes.
    bool HasEndedBeforeStart() const { return EndDate < StartDate; }
    bool IsOver(Base::DateTime now) const { return EndDate <= now && !HasEndedBeforeStart(); }
    /// Continues an event that was ended too early, because the device's clock had been ahead.
    void Reopen(const EventConfig& config, Base::DateTime now);

    std::int32_t energy = 0, questPoints = 0;
    bool IsActive = true, IsCompleted = false, IsFinishRewardClaimed = false;
    std::string ConfigId;
    Base::DateTime StartDate, EndDate, LastPlayDate, EventStartWindowDisplayDateTime;
    MergeGame::StartGameData Game;
    std::vector<std::string> CollectedCards;
    std::vector<std::int32_t> ClaimedRewards; // indices of stages
    Base::DateTime LastEnergyCheckTime;
    std::int32_t EnergyCheckTimeBuffer = 0;                          // seconds left over from the last restoration
    std::int32_t EnergyBeforeExit = 0;                               // energy after the last restoration
    std::int32_t LastShownQuestPoints = 0, AddedInfitiveRewards = 0; // the second one: endless stages shown so far
    bool EventScreenFirstOpenTutorialShown = false, StartMetaTutorialShown = false, HasUnclaimedCollection = false;
    std::optional<MergeGame::OfferInfo> MergeOffer;
    bool wasOfferProposed = false;
    BattlePassSave BattlePass;
    std::optional<MergeGame::PurchasePendingData> PendingData; // paid, but not yet delivered to the board
    std::vector<RewardInfo> NonClaimedBackToGameRewards;       // shown at home, paid at the next visit to the board
    std::vector<RewardInfo> NonClaimedApologyRewards;          // gifts from elsewhere, paid at the next visit, too
    std::int32_t LastReceivedLevelUpReward = 1;
    /// Fields that the game only keeps, and does not act on.
    bool MetaFullEnergyTooltipFirstTimeShown = false, PurchaseRestored = false, IsStartEventSent = false;

    void Describe(Base::Fields& f);
};

class MergeFeatureSave final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "Merge";
    static constexpr int StorageVersion = 2;

    std::vector<MergeEventSave> Events; // from the oldest to the newest

    /// Moves purchases and gifts that never reached a board to this record. An event can go on after a newer one has
    /// begun, so any record may have some.
    void MoveUndeliveredTo(MergeEventSave& record);
    /// Removes events that ended more than `keepDays` days ago, except the last one, and those with purchases or gifts
    /// that still have to reach a board. The last one with a bought pass also stays: if the device's clock is ahead,
    /// the event will go on when the clock is set right.
    void RemoveCompletedSaves(Base::DateTime now, int keepDays);
    void Describe(Base::Fields& f) override { f("Events", Events); }
};

/// Running merge event: energy that is restored over time, stages of rewards, the album and the season pass.
class EventInstance {
public:
    EventInstance(const EventConfig& config, MergeEventSave& save, Consumables& consumables);

    const EventConfig& Config;
    MergeEventSave& Save;
    std::optional<BattlePassController> Pass;

    /// Full days until the end; 0 or less after it.
    int DaysLeft(Base::DateTime now) const { return (Save.EndDate - now).Days(); }

    // --- energy and quest points: stored in the record, and also counted by the statistics

    /// Resets the statistics' counters to the energy and quest points of this event.
    void ResetStatistics();
    void AddEnergy(int amount, ExpenseType type, const std::string& reason);
    void SpendEnergy(int amount, const std::string& reason);
    /// Without `reason` the points are counted, but not reported.
    void AddQuestPoints(int amount, const std::string& reason = "");
    void SpendQuestPoints(int amount);
    /// Raised before the pass receives points, with their number.
    Base::Signal<int> PassScored;

    int GetMaxEnergy() const;
    /// Adds the energy that has been restored since the last call.
    void CheckEnergyTimer(Base::DateTime now);
    /// Returns -1 if the energy is full.
    int SecondsToNextEnergy(Base::DateTime now) const;
    /// Energy for a won level. `difficulty`: 0 = simple, 1 = hard, 2 = super hard.
    int EnergyForMatch3(int difficulty) const;

    /// Level that the player has reached in the pass; 0 without a pass.
    int ReachedLevel() const { return Pass ? std::min(Pass->Stage(), Pass->LevelCount()) : 0; }
    /// Whether the player has reached a level for which the board has not paid its rewards yet.
    bool HasNewLevel() const { return Save.LastReceivedLevelUpReward < ReachedLevel(); }

    // --- rewards for quest points

    const EventRewardsStage& Stage(int index) const;
    int ReachedStages() const;
    /// Number of stages to show. Endless stages are added, so that some are always left to reach.
    int StagesCount() const { return OrdinaryStages() + Save.AddedInfitiveRewards; }
    /// Quest points that are needed in total to reach this stage.
    int PointsFor(int stage) const;
    bool IsReached(int stage) const { return stage < ReachedStages(); }
    bool IsClaimed(int stage) const;
    /// Marks a stage as claimed and returns its rewards. If the stage gives a card, the card is added to the album.
    /// Returns nothing if the stage cannot be claimed.
    std::optional<std::vector<RewardInfo>> ClaimRewardsStage(int stage);

    int UnclaimedStages() const;
    /// Number of unclaimed rewards of the pass; without a pass, of unclaimed stages.
    int AvailableUnclaimedRewardAmount() const {
        return Pass ? Pass->AvailableUnclaimedRewardAmount() : UnclaimedStages();
    }
    /// Marks all unclaimed rewards of the pass as claimed, and returns them; without a pass, those of reached stages.
    std::vector<RewardInfo> ClaimAll();

    // --- the album

    bool IsCardCollected(const CardsGroupConfig& group, const CardConfig& card) const;
    bool IsComplete(const CardsGroupConfig& group) const;
    /// Returns the first incomplete collection, or the last one if all are complete. Null if the event has no album.
    const CardsGroupConfig* CurrentCardsGroup() const;
    /// Returns the card that the player gets next, or null if the album is complete.
    const CardConfig* NextGivingCard() const;

    // --- for developers

    void CompleteEvent_ByCheats(Base::DateTime now) { Save.EndDate = now + Base::TimeSpan::FromSeconds(10); }
    void ClaimCard_ByCheats();
    /// Completes this level of the pass, and all before it.
    void UnlockLevel_ByCheats(int newLastCompletedLevel);
    void ResetPremium_ByCheats() { Save.BattlePass.IsPremiumActive = false; }

private:
    int OrdinaryStages() const { return static_cast<int>(Config.EventRewardsStages.size()); }
    /// Returns the number of stages that repeat without end after the ordinary ones.
    int EndlessStages() const { return static_cast<int>(Config.EndlessRewardsStages.size()); }
    void CheckInfiniteRewardsCount();
    /// Sum of the quest points for the stages from `first` up to `end`, which is not included.
    int PointsBetween(int first, int end) const;
    int LengthOf(int stage) const { return std::max(1, Stage(stage).PointsRequired); }

    Consumables& consumables;
};

} // namespace Dodi
