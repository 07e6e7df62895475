#pragma once

#include "app/features/ControllerConfig.h"
#include "app/features/EventTimes.h"
#include "app/notifications/PushNotifications.h"
#include "features/battlepass/BattlePass.h"
#include "features/common/EventButton.h"
#include "merge/board/MergeController.h"

namespace Dodi {

/// A stage of the event's rewards, so many quest points after the one before.
struct EventRewardsStage {
    std::vector<RewardInfo> Rewards;
    bool IsGivingCard = false; // the next one of the album
    std::int32_t PointsRequired = 1;
    std::string PackRewardViewId; // the sprite of a chest that has them all
    void Describe(Base::Fields& f);
};

enum class CardRarity : std::int32_t { Rare, Normal };
ENUM_NAMES(CardRarity, Rare, Normal);

struct CardConfig {
    std::string Id, NameKey, Image; // a sprite
    CardRarity Rarity = CardRarity::Normal;
    void Describe(Base::Fields& f);
};

/// One of the album's collections.
struct CardsGroupConfig {
    std::string Id, NameKey;
    std::string Background, CardShirtNormal, CardShirtRare; // templates
    std::vector<CardConfig> Cards;
    std::vector<CardRarity> CardClaimOrder; // of the cards that the player gets, one after the other

    /// As saves call a card.
    std::string FullId(const CardConfig& card) const { return Id + "." + card.Id; }
    /// What a card is made from, with its back.
    const std::string& GetCardShirt(CardRarity rarity) const {
        return rarity == CardRarity::Rare ? CardShirtRare : CardShirtNormal;
    }
    void Describe(Base::Fields& f);
};

struct MergeLevelUpConfig {
    struct LevelData {
        std::optional<std::vector<RewardInfo>> Rewards; // an empty list brings nothing
        void Describe(Base::Fields& f) { FIELDS(f, Rewards); }
    };
    std::vector<LevelData> LevelsData;
    std::vector<RewardInfo> FallbackRewards; // for those without their own

    const std::vector<RewardInfo>& FindReward(int index) const;
    void Describe(Base::Fields& f) { FIELDS(f, LevelsData, FallbackRewards); }
};

/// Presents for who comes back after some days away from the board.
struct MergeBackToGameEventConfig {
    struct RewardsData {
        std::int32_t minDaysNonPlayedMerge = 0, maxDaysNonPlayedMerge = 0; // both included
        std::vector<RewardInfo> rewards;
        void Describe(Base::Fields& f);
    };
    std::vector<RewardsData> Rewards; // the first that fits

    std::vector<RewardInfo> For(int daysAway) const;
    void Describe(Base::Fields& f) { FIELDS(f, Rewards); }
};

/// Energy and coins for real money: for a while, and for the first segment that the player is in.
struct MergeOfferConfig {
    struct Segment {
        std::string Condition, StoreId;
        std::int32_t EnergyCount = 0, CoinsCount = 0, DiscountPercentsDisplaying = 0;

        MergeGame::OfferInfo Info() const {
            return {.storeId = StoreId,
                    .energyCount = EnergyCount,
                    .coinsCount = CoinsCount,
                    .discount = DiscountPercentsDisplaying,
                    .endTime = {},
                    .startTime = {}};
        }
        void Describe(Base::Fields& f);
    };
    bool Enabled = false;
    std::vector<FeatureStartEventTimeInfo> OfferDatesConfig;
    std::vector<Segment> segmentation;

    /// What this product of the store brings, if it is one of them.
    std::optional<MergeGame::OfferInfo> Find(const std::string& storeId) const;
    void Describe(Base::Fields& f);
};

/// For who has run out of energy, in place of the board's own. Events have names of their own for it.
struct EventEnergyOfferConfig {
    struct Segment : MergeGame::OutOfEnergyOfferSubConfig {
        void Describe(Base::Fields& f);
    };
    bool enabled = false;
    std::vector<Segment> segments;

    operator MergeGame::OutOfEnergyOfferConfig() const { return {enabled, {segments.begin(), segments.end()}}; }
    void Describe(Base::Fields& f) { FIELDS(f, enabled, segments); }
};

/// One merge event: its board, and what there is to win.
struct EventConfig {
    struct DifficultySetting {
        std::int32_t Difficulty = 0, Value = 0; // 0 is simple, 1 hard, 2 super hard
        void Describe(Base::Fields& f) { FIELDS(f, Difficulty, Value); }
    };
    std::string Id, NameKey;
    Base::DateTime StartDate, EndDate;
    std::string Board;           // a config with the board that it begins with
    std::string MergeMainConfig; // what is played with; empty: what all events play with
    MergeGame::MergeSkinType MergeSkinType = MergeGame::MergeSkinType::Default;
    /// For how long it runs at most.
    EventWindow Longest() const;

    std::int32_t StartEnergy = 0, MaxEnergy = 0, EnergyRestoreDurationSec = 0;
    std::int32_t DefaultEnergyForMatch3 = 0;
    std::vector<DifficultySetting> EnergyForMatch3List; // for each won level

    std::vector<EventRewardsStage> EventRewardsStages, EndlessRewardsStages; // the second ones again and again
    std::vector<CardsGroupConfig> CardsGroups;
    RewardInfo CardsCollectionsCompleteReward;
    std::vector<RewardInfo> FinishRewards;

    BattlePassEventConfig BattlePass;                                                  // without levels there is none
    std::int32_t BattlePassAdditionalMaxEnergy = 10, BattlePassAdditionalEnergy = 100; // for who has the golden pass
    MergeLevelUpConfig LevelUp;
    MergeOfferConfig Offer;
    std::optional<EventEnergyOfferConfig> OutOfEnergyOffer;
    /// What reminds the player of it, and in which words.
    FeaturePushNotificationsConfig PushNotificationsConfig;
    MergeBackToGameEventConfig BackToGame;

    // Who has stayed away for so many days is invited again, but not all the time.
    std::int32_t MinDayOffForShowingStartEventWindow = 0, ShowingStartEventWindowCooldownMinutes = 0;

    void Describe(Base::Fields& f);
};

class MergeFeatureConfig final : public EventControllerConfigWithInstance<MergeFeatureConfig> {
public:
    struct ConfigData {
        std::vector<EventConfig> EventsConfigs; // of several at a time the first one counts
        std::string InAppId;                    // the golden pass of all of them; else each event has its own
        /// Seconds after which at the latest a played board is in the file.
        std::int32_t MergeScreenSaveDelay = 0;
        std::int32_t KeepOldSavesDays = 0;
        FeatureMetaWidgetConfig MetaWidgetConfig, OfferWidgetConfig;
        std::string FlyingChipPrefab = "merge/Bolt";              // what levels bring
        std::string BattlePassBankItemPrefab = "merge/PassOffer"; // offers the golden pass in the shop of the board
        MergeGame::FeatureBankConfig Bank;
        /// The sprites of things that look the same in all stages where they are rewards, also between two events.
        std::map<MergeGame::ObjectType, std::string> customIconData;

        /// Null when there is none, or when one is about to end.
        const EventConfig* GetConfigForDate(Base::DateTime date) const;
        void Describe(Base::Fields& f);
    };
    /// From here on what a board needs comes before the player wants to go there.
    TriggerData ResourcesPreloadTriggerData;
    std::vector<Modules::General::SpriteAtlasRef> SpriteAtlasRefs; // loaded with the feature
    Modules::General::SpriteAtlasRef PreStartSpriteAtlasRef;       // the same, for what is seen before an event begins
    bool UseMainScreenPrewarm = false; // the screen of the pass is made with the board, so that it is there at once
    ConfigData Data;

    void Describe(Base::Fields& f) override;
};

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
    EventInstance(const EventConfig& config, MergeEventSave& save);

    const EventConfig& Config;
    MergeEventSave& Save;
    std::optional<BattlePassController> Pass;

    // --- energy

    int GetMaxEnergy() const;
    /// What has come back since somebody last asked.
    void CheckEnergyTimer(Base::DateTime now);
    /// -1 when it is full.
    int SecondsToNextEnergy(Base::DateTime now) const;
    /// Of a level that brings so many times the usual points.
    int EnergyForMatch3(int difficulty) const;

    void AddQuestPoints(int count);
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
    int LengthOf(int stage) const { return std::max(1, Stage(stage).PointsRequired); }
};

} // namespace Dodi
