#pragma once

#include "app/economy/Amounts.h"
#include "app/features/ControllerConfig.h"
#include "app/features/EventTimes.h"
#include "app/notifications/PushNotifications.h"
#include "features/battlepass/BattlePass.h"
#include "features/common/EventButton.h"
#include "merge/board/MergeController.h"

namespace Dodi {

/// Stage of the event's rewards. `PointsRequired`: quest points after the previous stage.
struct EventRewardsStage {
    std::vector<RewardInfo> Rewards;
    bool IsGivingCard = false; // gives the next card of the album
    std::int32_t PointsRequired = 1;
    std::string PackRewardViewId; // sprite of a chest that stands for all rewards
    void Describe(Base::Fields& f);
};

enum class CardRarity : std::int32_t { Rare, Normal };
ENUM_NAMES(CardRarity, Rare, Normal);

struct CardConfig {
    std::string Id, NameKey, Image; // Image: a sprite
    CardRarity Rarity = CardRarity::Normal;
    void Describe(Base::Fields& f);
};

/// Collection of the album.
struct CardsGroupConfig {
    std::string Id, NameKey;
    std::string Background, CardShirtNormal, CardShirtRare; // templates
    std::vector<CardConfig> Cards;
    std::vector<CardRarity> CardClaimOrder; // rarities in the order in which the player gets the cards

    /// Id of a card in the save.
    std::string FullId(const CardConfig& card) const { return Id + "." + card.Id; }
    /// Template of a card, with its back.
    const std::string& GetCardShirt(CardRarity rarity) const {
        return rarity == CardRarity::Rare ? CardShirtRare : CardShirtNormal;
    }
    void Describe(Base::Fields& f);
};

/// Rewards on the board for new levels of the pass.
struct MergeLevelUpConfig {
    struct LevelData {
        std::optional<std::vector<RewardInfo>> Rewards; // null = FallbackRewards, empty = nothing
        void Describe(Base::Fields& f) { FIELDS(f, Rewards); }
    };
    std::vector<LevelData> LevelsData;
    std::vector<RewardInfo> FallbackRewards; // for levels without their own

    /// Returns the rewards for a new level. Index 0 is for reaching level 2.
    const std::vector<RewardInfo>& FindReward(int index) const;
    void Describe(Base::Fields& f) { FIELDS(f, LevelsData, FallbackRewards); }
};

/// Gifts for players who come back after some days away from the board.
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

/// Offer of energy and coins for real money, at certain times. Players get the first segment whose condition holds.
struct MergeOfferConfig {
    struct Segment {
        std::string Condition, StoreId;
        std::string VisualId; // unused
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

    /// Returns what a product of the store contains, if it belongs to this offer.
    std::optional<MergeGame::OfferInfo> Find(const std::string& storeId) const;
    void Describe(Base::Fields& f);
};

/// Offer for players without energy, in place of the board's own. Events use other names for its fields.
struct EventEnergyOfferConfig {
    struct Segment : MergeGame::OutOfEnergyOfferSubConfig {
        void Describe(Base::Fields& f);
    };
    bool enabled = false;
    std::vector<Segment> segments;

    operator MergeGame::OutOfEnergyOfferConfig() const { return {enabled, {segments.begin(), segments.end()}}; }
    void Describe(Base::Fields& f) { FIELDS(f, enabled, segments); }
};

/// One merge event: its board, dates and rewards.
struct EventConfig {
    struct DifficultySetting {
        std::int32_t Difficulty = 0; // of the level: 0 = simple, 1 = hard, 2 = super hard
        std::int32_t Value = 0;      // energy
        void Describe(Base::Fields& f) { f("Difficulty", Difficulty)("Value", Value, AnAmount); }
    };
    std::string Id, NameKey;
    std::string RequiredBundleLabel; // unused: the MergeMainConfig names its package
    Base::DateTime StartDate, EndDate;
    std::string Board;           // address of the initial board
    std::string MergeMainConfig; // address of the rules and items; empty = the default ones
    MergeGame::MergeSkinType MergeSkinType = MergeGame::MergeSkinType::Default;
    /// Returns how long the event can run at most.
    EventWindow LongestRun() const;

    std::int32_t StartEnergy = 0, MaxEnergy = 0, EnergyRestoreDurationSec = 0;
    std::int32_t DefaultEnergyForMatch3 = 0;
    std::vector<DifficultySetting> EnergyForMatch3List; // for each won level, by difficulty

    std::vector<EventRewardsStage> EventRewardsStages, EndlessRewardsStages; // the latter repeat forever
    std::vector<CardsGroupConfig> CardsGroups;
    RewardInfo CardsCollectionsCompleteReward;
    std::vector<RewardInfo> FinishRewards;
    std::string Emblem = "merge/Flower6";                        // sprite on the event's button and in the invitation
    std::string InvitationPlace = "features/places/GardenParty"; // sprite behind the emblem in the invitation
    Base::Color AlbumShade = Base::Color::Clear;                 // covers the picture behind the album
    // Templates with a RewardsWindow: for the end of the event, for a gift after some days away, for a new level of the
    // pass, and for the main prize of the album.
    std::string FinishWindow = "MergeFinishRewardWindow", BackToGameWindow = "MergeBackToGameRewardWindow",
                LevelUpWindow = "BattlePassMergeRewardWindow", AlbumCompleteWindow = "MergeCollectionsCompleteReward";

    BattlePassEventConfig BattlePass; // without levels, the event has no pass
    std::int32_t BattlePassAdditionalMaxEnergy = 10, BattlePassAdditionalEnergy = 100; // for owners of the golden pass
    MergeLevelUpConfig LevelUp;
    MergeOfferConfig Offer;
    std::optional<EventEnergyOfferConfig> OutOfEnergyOffer;
    /// Push notifications about the event, with their texts.
    FeaturePushNotificationsConfig PushNotificationsConfig;
    MergeBackToGameEventConfig BackToGame;

    // Players who have been away for this number of days are invited again, but not more often than the cooldown
    // allows.
    std::int32_t MinDayOffForShowingStartEventWindow = 0, ShowingStartEventWindowCooldownMinutes = 0;

    void Describe(Base::Fields& f);
};

class MergeFeatureConfig final : public EventControllerConfigWithInstance<MergeFeatureConfig> {
public:
    struct ConfigData {
        std::vector<EventConfig> EventsConfigs; // if several run at a time, the first one counts
        std::string InAppId;                    // golden pass of all events; empty = each event has its own
        /// Seconds after which changes of the board are copied into the save, at the latest.
        std::int32_t MergeScreenSaveDelay = 0;
        std::int32_t KeepOldSavesDays = 0;
        FeatureMetaWidgetConfig MetaWidgetConfig, OfferWidgetConfig;
        std::string FlyingChipPrefab = "merge/Bolt";              // picture of the energy that levels bring
        std::string BattlePassBankItemPrefab = "merge/PassOffer"; // row for the golden pass in the board's shop
        std::string Match3EnergyRewardPrefab;                     // unused
        std::string Sounds; // address of sounds that replace those of the base config
        MergeGame::FeatureBankConfig Bank;
        /// Sprites of items that look the same at all stages, for rewards. Also used between two events.
        std::map<MergeGame::ObjectType, std::string> customIconData;

        /// Returns the event for a date. Null if there is none, or if it ends within half an hour.
        const EventConfig* GetConfigForDate(Base::DateTime date) const;
        void Describe(Base::Fields& f);
    };
    /// Progress of the player from which packages for the board are downloaded in advance.
    TriggerData ResourcesPreloadTriggerData;
    Modules::General::SpriteAtlasRef PreStartSpriteAtlasRef; // sprites needed before an event begins
    bool UseMainScreenPrewarm = false; // creates the pass's screen with the board, so that it opens fast
    ConfigData Data;

    bool TryResolveSoundConfigs(SoundList& holder, bool logIfNull) const override;
    void Describe(Base::Fields& f) override;
};

} // namespace Dodi
