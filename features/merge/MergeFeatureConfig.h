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
        std::string VisualId; // nobody heeds it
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
    std::string RequiredBundleLabel; // nobody heeds it: what is played with knows its package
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
        std::string Match3EnergyRewardPrefab; // says how much energy a level has brought, in hosts that show it so
        std::string Sounds;                   // of the event, in place of those of the config
        MergeGame::FeatureBankConfig Bank;
        /// The sprites of things that look the same in all stages where they are rewards, also between two events.
        std::map<MergeGame::ObjectType, std::string> customIconData;

        /// Null when there is none, or when one is about to end.
        const EventConfig* GetConfigForDate(Base::DateTime date) const;
        void Describe(Base::Fields& f);
    };
    /// From here on what a board needs comes before the player wants to go there.
    TriggerData ResourcesPreloadTriggerData;
    Modules::General::SpriteAtlasRef PreStartSpriteAtlasRef; // of what is seen before an event begins
    bool UseMainScreenPrewarm = false; // the screen of the pass is made with the board, so that it is there at once
    ConfigData Data;

    bool TryResolveSoundConfigs(SoundList& holder, bool logIfNull) const override;
    void Describe(Base::Fields& f) override;
};

} // namespace Dodi
