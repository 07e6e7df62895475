#pragma once

#include "app/economy/Consumables.h"
#include "features/merge/MergeFeatureConfig.h"

namespace Dodi {

/// What the player has in one event, with all that he has bought there.
struct MergeEventSave {
    MergeEventSave() = default;
    /// It begins now, with this board.
    MergeEventSave(const EventConfig& config, MergeGame::MergeSaveData board, Base::DateTime now);
    /// What was paid for, or given, and has not got to the board of the last one.
    void TakeOver(MergeEventSave& last);
    /// His clock was ahead: it was ended before it had begun, and he goes on with it when its time comes.
    bool IsToCome() const { return EndDate < StartDate; }
    bool IsOver(Base::DateTime now) const { return EndDate <= now && !IsToCome(); }
    /// He has seen it end, for his clock has shown other days since.
    void Reopen(const EventConfig& config, Base::DateTime now);

    std::int32_t energy = 0, questPoints = 0;
    bool IsActive = true, IsCompleted = false, IsFinishRewardClaimed = false;
    std::string ConfigId;
    Base::DateTime StartDate, EndDate, LastPlayDate, EventStartWindowDisplayDateTime;
    MergeGame::StartGameData Game;
    std::vector<std::string> CollectedCards;
    std::vector<std::int32_t> ClaimedRewards; // stages
    Base::DateTime LastEnergyCheckTime;
    std::int32_t EnergyCheckTimeBuffer = 0;                          // seconds that were not enough for one more
    std::int32_t EnergyBeforeExit = 0;                               // as it was then
    std::int32_t LastShownQuestPoints = 0, AddedInfitiveRewards = 0; // endless stages behind the others
    bool EventScreenFirstOpenTutorialShown = false, StartMetaTutorialShown = false, HasUnclaimedCollection = false;
    std::optional<MergeGame::OfferInfo> MergeOffer;
    bool wasOfferProposed = false;
    BattlePassSave BattlePass;
    std::optional<MergeGame::PurchasePendingData> PendingData; // was paid, and waits for the board
    std::vector<RewardInfo> NonClaimedBackToGameRewards;       // who was away has seen them; the board brings them
    std::vector<RewardInfo> NonClaimedApologyRewards;          // the same, for rewards that came without an event
    std::int32_t LastReceivedLevelUpReward = 1;
    /// What else such a record has. This game reckons without it, and hands it on as it was.
    bool MetaFullEnergyTooltipFirstTimeShown = false, PurchaseRestored = false, IsStartEventSent = false;

    void Describe(Base::Fields& f);
};

class MergeFeatureSave final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "Merge";
    static constexpr int StorageVersion = 2;

    std::vector<MergeEventSave> Events; // the last one is the newest

    /// Forgets those that ended more than so many days ago, but not the last one.
    void RemoveCompletedSaves(Base::DateTime now, int keepDays);
    void Describe(Base::Fields& f) override { f("Events", Events); }
};

/// A running event: energy that comes back, stages of rewards, the album and the season pass.
class EventInstance {
public:
    EventInstance(const EventConfig& config, MergeEventSave& save, Consumables& consumables);

    const EventConfig& Config;
    MergeEventSave& Save;
    std::optional<BattlePassController> Pass;

    /// Whole ones; 0 or less after the end.
    int DaysLeft(Base::DateTime now) const { return (Save.EndDate - now).Days(); }

    // --- energy and quest points: the player has them here, and statistics count them

    /// What is left of the last event counts no more.
    void CountAnew();
    void AddEnergy(int amount, ExpenseType type, const std::string& reason);
    void SpendEnergy(int amount, const std::string& reason);
    /// Without a reason they are only counted.
    void AddQuestPoints(int amount, const std::string& reason = "");
    void SpendQuestPoints(int amount);
    /// The pass, while it is open, is about to get as many.
    Base::Signal<int> PassScored;

    int GetMaxEnergy() const;
    /// What has come back since somebody last asked.
    void CheckEnergyTimer(Base::DateTime now);
    /// -1 when it is full.
    int SecondsToNextEnergy(Base::DateTime now) const;
    /// Of a level that brings so many times the usual points.
    int EnergyForMatch3(int difficulty) const;

    /// Of the pass. What a level brings for the board is still to be paid while it is new.
    int ReachedLevel() const { return Pass ? std::min(Pass->Stage(), Pass->LevelCount()) : 0; }
    bool HasNewLevel() const { return Save.LastReceivedLevelUpReward < ReachedLevel(); }

    // --- rewards for quest points

    const EventRewardsStage& Stage(int index) const;
    int ReachedStages() const;
    /// So many are shown: some are always still to come.
    int StagesCount() const { return static_cast<int>(Config.EventRewardsStages.size()) + Save.AddedInfitiveRewards; }
    /// With this one, the player has needed so many points.
    int PointsFor(int stage) const;
    bool IsReached(int stage) const { return stage < ReachedStages(); }
    bool IsClaimed(int stage) const;
    /// What the player gets; from then on it counts as paid. None when he can't have it. With a card it is in the
    /// album.
    std::optional<std::vector<RewardInfo>> ClaimRewardsStage(int stage);

    int UnclaimedStages() const;
    /// Of the pass; of the stages where there is none.
    int AvailableUnclaimedRewardAmount() const {
        return Pass ? Pass->AvailableUnclaimedRewardAmount() : UnclaimedStages();
    }
    /// The same ones. From then on they count as paid.
    std::vector<RewardInfo> ClaimAll();

    // --- the album

    bool IsCardCollected(const CardsGroupConfig& group, const CardConfig& card) const;
    bool IsComplete(const CardsGroupConfig& group) const;
    /// The first one that is not complete; the last one when all are. Null without an album.
    const CardsGroupConfig* CurrentCardsGroup() const;
    /// Null when the player has them all.
    const CardConfig* NextGivingCard() const;

    // --- for developers

    void CompleteEvent_ByCheats(Base::DateTime now) { Save.EndDate = now + Base::TimeSpan::FromSeconds(10); }
    void ClaimCard_ByCheats();
    /// Of the pass, and all before it.
    void UnlockLevel_ByCheats(int newLastCompletedLevel);
    void ResetPremium_ByCheats() { Save.BattlePass.IsPremiumActive = false; }

private:
    void CheckInfiniteRewardsCount();
    /// From the first of these stages to the end of them.
    int PointsBetween(int first, int end) const;
    int LengthOf(int stage) const { return std::max(1, Stage(stage).PointsRequired); }

    Consumables& consumables;
};

} // namespace Dodi
