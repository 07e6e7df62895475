#pragma once

#include "app/configs/FeatureRecords.h"
#include "app/features/ControllerConfig.h"
#include "app/notifications/PushNotifications.h"
#include "app/storage/StorageItem.h"
#include "base/DateTime.h"
#include "base/Signal.h"
#include "features/common/EventControllerConfig.h"

#include <map>

namespace Dodi {

/// One level of a pass. Won levels of the game bring keys, which lead from one level of the pass to the next. A level
/// of the pass can have a reward for all players, and another one for owners of the golden pass.
struct BattlePassLevelConfig {
    std::int32_t Level = 0; // from 0 on, without gaps
    FeatureRewardPackConfig FreeRewards, PremiumRewards;
    std::int32_t Goal = 1; // keys that complete this level
    void Describe(Base::Fields& f);
};

/// One pass: that of a month, or that of a merge event.
struct BattlePassEventConfig {
    struct StartEventTimeInfo {
        std::int32_t DayNumberOfStart = 1, HourOfStart = 0;
        std::int32_t EndMonthMinutesOffset = 0; // end of the pass, from the first midnight of the next month
        void Describe(Base::Fields& f);
    };

    std::vector<BattlePassLevelConfig> Levels; // empty = those of the last pass in the list
    std::string NameKey, InAppId;              // key of the name; product id of the golden pass
    std::string SkinId;                        // one of BattlePassSkinsId::Keys
    StartEventTimeInfo EventDateConfig;
    std::int32_t MonthNumber = 0; // 1 to 12; 0 = any month
    std::int32_t LivesLimitBonus = 3;
    // Bank of the pass: after the last level, each `PointsForBankGold` keys are a step, which adds `BonusGoldAmount`
    // coins.
    std::int32_t BankGoldLimit = 5000, PointsForBankGold = 10, BonusGoldAmount = 100;
    // `HasBuyPremiumBonus`: the golden pass brings more lives, a frame and a golden name. `HasBuyPremiumPackBonus`: it
    // brings the pack `BuyPremiumBonus` at once.
    bool HasBuyPremiumBonus = true, HasBuyPremiumPackBonus = true;
    FeatureRewardPackConfig BuyPremiumBonus;
    FeatureRewardPackConfig PackForBuyers() const {
        return HasBuyPremiumPackBonus ? BuyPremiumBonus : FeatureRewardPackConfig();
    }
    /// Returns the number of coins in PackForBuyers().
    int CoinsForBuyers() const;

    /// Push notifications: the next pass begins, this one ends in two days, rewards can be claimed.
    struct BattlePassPushNotificationConfig {
        using Texts = FeaturePushNotificationsConfig::PushNotificationData;
        Texts EventStartedPush{"push.battlepass.started", "push.battlepass.started.title",
                               "push.battlepass.started.text"};
        Texts EventEndedPush{"push.battlepass.ended", "push.battlepass.ended.title", "push.battlepass.ended.text"};
        Texts ClaimRewardsPush{"push.battlepass.claim", "push.battlepass.claim.title", "push.battlepass.claim.text"};
        void Describe(Base::Fields& f);
    } PushNotifications;

    struct Window {
        Base::DateTime Start, End;
        bool Contains(Base::DateTime now) const { return now > Start && now < End; }
    };
    /// Returns the dates of the pass in the year of `now`. A pass for any month has those of the month of `now`.
    Window When(Base::DateTime now) const;
    /// Id of the pass in the save: its name, and the month of `start`.
    std::string Id(Base::DateTime start) const {
        return NameKey + "_" + std::to_string(MonthNumber > 0 ? MonthNumber : start.Month());
    }
    /// Returns the key of a text about the pass. Some passes have texts of their own.
    std::string Term(const std::string& suffix) const;
    /// Returns the translated name of the golden pass. By default it is the name of the pass.
    std::string PremiumName() const;
    void Describe(Base::Fields& f);
};

struct BattlePassSave;

class BattlePassFeatureConfig final : public EventControllerConfigWithInstance<BattlePassFeatureConfig> {
public:
    struct BattlePassConfigData {
        std::vector<BattlePassEventConfig> BattlePassConfigs; // the first one that fits the date counts
        std::int32_t BankItemOrder = 3;                       // position of the golden pass in the shop
        // Templates that offer the golden pass: in the window for lives, in the shop (BankScreen), and when no moves
        // are left.
        std::string ActivatePremiumItemPrefab = "features/battlepass/PremiumItem";
        std::string BattlePassBankItemPrefab = ActivatePremiumItemPrefab;
        std::string OutOfMovesBuyPremiumPrefab = ActivatePremiumItemPrefab;
        FeatureMetaWidgetConfig MetaWidgetConfig;
        std::string FlyingChipPrefab = "Key"; // picture that flies to the button; each season may have its own
        void Describe(Base::Fields& f);
    };

    /// Sprites for one skin of the pass.
    struct BattlePassAtlasRefData {
        std::string skinID;
        std::vector<Modules::General::SpriteAtlasRef> spriteAtlasRefs;
        void Describe(Base::Fields& f) { FIELDS(f, skinID, spriteAtlasRefs); }
    };

    BattlePassConfigData Data;
    std::vector<BattlePassAtlasRefData> SkinAtlasRefData;
    bool UseMainScreenPrewarm = false; // creates the screen in advance, so that it opens fast

    const BattlePassEventConfig* GetConfigForDate(Base::DateTime date) const;
    /// Returns the config of a saved pass, even if that month's pass has another name now. Null if there is none.
    const BattlePassEventConfig* Find(const BattlePassSave& pass) const;
    void Describe(Base::Fields& f) override;
};

struct BattlePassLevelSave {
    std::int32_t LevelNumber = 0, CurrentProgress = 0;
    std::int32_t LastPresentedProgress = 0; // progress that the player has seen on the screen
    bool FreeRewardClaimed = false, PremiumRewardClaimed = false;
    void Describe(Base::Fields& f);
};

struct BattlePassSave {
    std::string ConfigId;
    std::int32_t InstanceId = 0;
    Base::DateTime StartDate, EndDate;
    std::vector<BattlePassLevelSave> LevelProgress;
    bool IsPremiumActive = false, IsPremiumActivateWindowShown = false, IsStartWindowShown = false;
    std::int32_t LastCompletedTutorialStep = 0; // see BattlePassTutorialController
    bool FirstTimeRewardsTreeShown = false;
    bool Closed = false, Disposed = false; // its time is over; all its rewards were paid
    std::int32_t BankGold = 0, BonusGoldProgress = 0;
    bool BankClaimed = false;
    std::int32_t LastPresentedBankKeys = 0; // BankKeys() that the player has seen

    /// Year and month of the pass. The player has one pass for each month, even if its name changes.
    std::string Key() const { return KeyOf(ConfigId, StartDate); }
    static std::string KeyOf(const std::string& configId, Base::DateTime start) {
        return std::to_string(start.Year()) + "_" + configId.substr(configId.rfind('_') + 1);
    }
    void Describe(Base::Fields& f);
};

class BattlePassFeatureSaveV1 final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "BattlePass";
    static constexpr int StorageVersion = 1;
    std::vector<BattlePassSave> BattlePasses;
    void Describe(Base::Fields& f) override { f("BattlePasses", BattlePasses); }
};

class BattlePassFeatureSave final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "BattlePass";
    static constexpr int StorageVersion = 2;
    std::vector<BattlePassSave> BattlePasses; // all passes of the player, with those that are over
    std::map<std::string, bool> MetaWidgetTutorialShownBySkin;
    void Describe(Base::Fields& f) override {
        f("BattlePasses", BattlePasses)("MetaWidgetTutorialShownBySkin", MetaWidgetTutorialShownBySkin);
    }
    /// Passes that were closed in the old version count as paid.
    bool MigrateFormPrevVersion(StorageManager& manager, const StorageItem& previous) override;
};

/// Tutorial on the screen of a pass, one step after the other.
class BattlePassTutorialController {
public:
    enum Step : std::int32_t { NotStarted = 0, FreeRewardTip, ProgressKeysTip, PremiumRewardTip, Finished = 100 };

    explicit BattlePassTutorialController(BattlePassSave& save);

    bool IsNeedTutorial() const { return CurrentStep() != Finished; }
    /// Returns Finished for owners of the golden pass.
    int CurrentStep() const;
    void OnTutorialStepFinished(int completedStep) const;

private:
    BattlePassSave& save;
};

/// Progress and rewards of the player in one pass.
class BattlePassController {
public:
    BattlePassController(const BattlePassEventConfig& config, BattlePassSave& save);

    const BattlePassEventConfig& Config;
    BattlePassSave& Save;
    /// Raised for each completed level, and for each completed step of the bank.
    Base::Signal<> StageCompleted;
    BattlePassTutorialController Tutorial{Save};

    int LevelCount() const { return static_cast<int>(Config.Levels.size()); }
    bool IsCompleted(int level) const { return Progress(level) >= Goal(level); }
    int Progress(int level) const { return LevelOf(level).CurrentProgress; }
    int Goal(int level) const { return ConfigOf(level).Goal; }
    /// First level that is not completed; LevelCount() if all are.
    int ActualLevel() const;
    bool AllLevelsCompleted() const { return ActualLevel() == LevelCount(); }
    int TotalKeysProgress() const;
    /// True if the player has won keys and completed a level. The first level may need no keys.
    bool HasWonAnything() const { return ActualLevel() > 0 && TotalKeysProgress() > 0; }
    /// Keys that were won after the last level, and have gone into the bank of the pass.
    int BankKeys() const;
    /// Index of the current stage: the level, or after the last one LevelCount() plus the completed steps of the bank.
    int Stage() const;
    int StageGoal(int stage) const { return stage < LevelCount() ? Goal(stage) : Config.PointsForBankGold; }
    /// Keys in the current stage. If the bank is full, its last step stays full.
    int StageKeys() const;

    /// Returns all levels from the first one with progress that the player has not seen to the current one. Empty if
    /// the player has seen everything.
    std::vector<int> GetNotPresentedLevelsChain() const;
    /// True if the player has not seen yet that a level or a step of the bank was completed.
    bool HasNewStage() const;

    /// Returns false if no key counted, because the bank is full.
    bool AddScore(int amount);
    /// For developers: completes all levels up to this one, and marks them as seen.
    void UnlockLevel_ByCheats(int newLastCompletedLevel);
    /// Makes the pass golden. The golden reward of the first level counts as claimed: it stands for the pack that comes
    /// with the purchase.
    void ActivatePremium();

    enum class Track { Free, Premium };
    bool IsClaimed(int level, Track track) const;
    bool CanClaim(int level, Track track) const;
    /// Marks a reward as claimed and returns it. Returns nothing if it cannot be claimed.
    std::vector<RewardInfo> Claim(int level, Track track);
    int AvailableUnclaimedRewardAmount() const;
    /// Golden rewards of all completed levels: a player who buys the golden pass can claim them at once.
    std::vector<FeatureRewardPackConfig> PacksForBuyers() const;

    /// True after the end of a golden pass, while there are unclaimed coins in its bank.
    bool CanClaimBank() const;
    bool HasUnclaimedRewards() const { return AvailableUnclaimedRewardAmount() > 0 || CanClaimBank(); }
    std::vector<RewardInfo> ClaimBank();
    /// Claims everything. Rewards of the same kind are summed up.
    std::vector<RewardInfo> ClaimAllRewardsAndBank();

private:
    const BattlePassLevelConfig& ConfigOf(int level) const { return Config.Levels[static_cast<std::size_t>(level)]; }
    BattlePassLevelSave& LevelOf(int level) const { return Save.LevelProgress[static_cast<std::size_t>(level)]; }
    int FillBank(int points);
};

} // namespace Dodi
