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

/// A pass for each month: won levels bring points, which lead from one level of the pass to the next. Each has a reward
/// for everybody, and one for those who have bought the golden pass.
struct BattlePassLevelConfig {
    std::int32_t Level = 0; // from 0 on, without gaps
    FeatureRewardPackConfig FreeRewards, PremiumRewards;
    std::int32_t Goal = 1;
    void Describe(Base::Fields& f);
};

struct BattlePassEventConfig {
    struct StartEventTimeInfo {
        std::int32_t DayNumberOfStart = 1, HourOfStart = 0;
        std::int32_t EndMonthMinutesOffset = 0; // from the first midnight of the next month
        void Describe(Base::Fields& f);
    };

    std::vector<BattlePassLevelConfig> Levels; // none: those of the last pass in the list
    std::string NameKey, InAppId;              // a term, and what the golden pass is in the store
    std::string SkinId;                        // how it looks
    StartEventTimeInfo EventDateConfig;
    std::int32_t MonthNumber = 0; // 1 to 12; 0 for any
    std::int32_t LivesLimitBonus = 3;
    // When all levels are done, points fill a bank.
    std::int32_t BankGoldLimit = 5000, PointsForBankGold = 10, BonusGoldAmount = 100;
    // The golden pass also brings more lives, a frame and a golden name, and at once this pack.
    bool HasBuyPremiumBonus = true, HasBuyPremiumPackBonus = true;
    FeatureRewardPackConfig BuyPremiumBonus;
    FeatureRewardPackConfig PackForBuyers() const {
        return HasBuyPremiumPackBonus ? BuyPremiumBonus : FeatureRewardPackConfig();
    }

    /// When the next one begins, two days before the end of this one, and when rewards wait.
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
    /// In the year, or the month, of this time.
    Window When(Base::DateTime now) const;
    /// Of the month to which it belongs, also when it ends some hours later.
    std::string Id(Base::DateTime start) const {
        return NameKey + "_" + std::to_string(MonthNumber > 0 ? MonthNumber : start.Month());
    }
    /// What the pass says: some have their own words for it.
    std::string Term(const std::string& what) const;
    /// Of its golden half: some have a name of their own for it.
    std::string PremiumName() const;
    void Describe(Base::Fields& f);
};

struct BattlePassSave;

class BattlePassFeatureConfig final : public EventControllerConfigWithInstance<BattlePassFeatureConfig> {
public:
    struct BattlePassConfigData {
        std::vector<BattlePassEventConfig> BattlePassConfigs; // the first one that fits counts
        std::int32_t BankItemOrder = 3;                       // of the golden pass among what the bank sells
        // The templates that offer it where lives are sold, in the bank, and where moves are.
        std::string ActivatePremiumItemPrefab = "features/battlepass/PremiumItem";
        std::string BattlePassBankItemPrefab = ActivatePremiumItemPrefab;
        std::string OutOfMovesBuyPremiumPrefab = ActivatePremiumItemPrefab;
        FeatureMetaWidgetConfig MetaWidgetConfig;
        std::string FlyingChipPrefab = "Key"; // what flies to the button: a picture that each season may have
        void Describe(Base::Fields& f);
    };

    /// The pictures of one look of the pass.
    struct BattlePassAtlasRefData {
        std::string skinID;
        std::vector<Modules::General::SpriteAtlasRef> spriteAtlasRefs;
        void Describe(Base::Fields& f) { FIELDS(f, skinID, spriteAtlasRefs); }
    };

    BattlePassConfigData Data;
    std::vector<BattlePassAtlasRefData> SkinAtlasRefData;
    bool UseMainScreenPrewarm = false; // the screen is made when a pass begins, so that it is there at once

    const BattlePassEventConfig* GetConfigForDate(Base::DateTime date) const;
    /// What the player's pass is now, be it another one of that month; null when there is none.
    const BattlePassEventConfig* Find(const BattlePassSave& pass) const;
    void Describe(Base::Fields& f) override;
};

struct BattlePassLevelSave {
    std::int32_t LevelNumber = 0, CurrentProgress = 0;
    std::int32_t LastPresentedProgress = 0; // that the player has seen on the screen
    bool FreeRewardClaimed = false, PremiumRewardClaimed = false;
    void Describe(Base::Fields& f);
};

struct BattlePassSave {
    std::string ConfigId;
    std::int32_t InstanceId = 0;
    Base::DateTime StartDate, EndDate;
    std::vector<BattlePassLevelSave> LevelProgress;
    bool IsPremiumActive = false, IsPremiumActivateWindowShown = false, IsStartWindowShown = false;
    std::int32_t LastCompletedTutorialStep = 0; // of the tips on the screen
    bool FirstTimeRewardsTreeShown = false;
    bool Closed = false, Disposed = false; // its time is over; everything was paid, too
    std::int32_t BankGold = 0, BonusGoldProgress = 0;
    bool BankClaimed = false;
    std::int32_t LastPresentedBankKeys = 0; // that the player has seen fill the bank

    /// Its month, whatever its name is now: the player has one pass for each, with all that he has bought there.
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
    std::vector<BattlePassSave> BattlePasses; // all that this player has had
    std::map<std::string, bool> MetaWidgetTutorialShownBySkin;
    void Describe(Base::Fields& f) override {
        f("BattlePasses", BattlePasses)("MetaWidgetTutorialShownBySkin", MetaWidgetTutorialShownBySkin);
    }
    /// What was closed then never goes on.
    bool MigrateFormPrevVersion(StorageManager& manager, const StorageItem& previous) override;
};

/// What newcomers learn on the screen of a pass, one thing after the other.
class BattlePassTutorialController {
public:
    enum Step : std::int32_t { NotStarted = 0, FreeRewardTip, ProgressKeysTip, PremiumRewardTip, Finished = 100 };

    explicit BattlePassTutorialController(BattlePassSave& save);

    bool IsNeedTutorial() const { return CurrentStep() != Finished; }
    /// Owners of the golden pass know all of it.
    int CurrentStep() const;
    void OnTutorialStepFinished(int completedStep) const;

private:
    BattlePassSave& save;
};

/// How far the player is in a pass, and what he has earned there.
class BattlePassController {
public:
    BattlePassController(const BattlePassEventConfig& config, BattlePassSave& save);

    const BattlePassEventConfig& Config;
    BattlePassSave& Save;
    /// A level, or a step of the bank.
    Base::Signal<> StageCompleted;
    BattlePassTutorialController Tutorial{Save};

    int LevelCount() const { return static_cast<int>(Config.Levels.size()); }
    bool IsCompleted(int level) const { return Progress(level) >= Goal(level); }
    int Progress(int level) const { return LevelOf(level).CurrentProgress; }
    int Goal(int level) const { return Config.Levels[static_cast<std::size_t>(level)].Goal; }
    /// The first that is not completed; their number when all are.
    int ActualLevel() const;
    bool AllLevelsCompleted() const { return ActualLevel() == LevelCount(); }
    int TotalKeysProgress() const;
    /// The first level may take no keys.
    bool HasWonAnything() const { return ActualLevel() > 0 && TotalKeysProgress() > 0; }
    /// All that have gone into the bank.
    int BankKeys() const;
    /// Steps of the bank count on after the last level.
    int Stage() const;
    int StageGoal(int stage) const { return stage < LevelCount() ? Goal(stage) : Config.PointsForBankGold; }
    /// In the present one; a full bank stays full.
    int StageKeys() const;

    /// From the first level of which the player hasn't seen all that he has won there to the one where he is.
    std::vector<int> GetNotPresentedLevelsChain() const;
    /// A level or a step of the bank that is complete, and that he has not seen there.
    bool HasNewStage() const;

    /// Answers whether any of it found room.
    bool AddScore(int amount);
    /// For developers: all up to this one are completed, and he has seen it.
    void UnlockLevel_ByCheats(int newLastCompletedLevel);
    /// The golden pass is bought. Its first reward stands for what came with it.
    void ActivatePremium();

    enum class Track { Free, Premium };
    bool IsClaimed(int level, Track track) const;
    bool CanClaim(int level, Track track) const;
    /// What the player gets; from then on it counts as paid. Nothing when he can't claim it.
    std::vector<RewardInfo> Claim(int level, Track track);
    int AvailableUnclaimedRewardAmount() const;
    /// What whoever buys the golden pass now could take at once, or is paid at the end.
    std::vector<FeatureRewardPackConfig> PacksForBuyers() const;

    bool CanClaimBank() const;
    bool HasUnclaimedRewards() const { return AvailableUnclaimedRewardAmount() > 0 || CanClaimBank(); }
    std::vector<RewardInfo> ClaimBank();
    /// Everything, with like rewards as one.
    std::vector<RewardInfo> ClaimAllRewardsAndBank();

private:
    const BattlePassLevelSave& LevelOf(int level) const { return Save.LevelProgress[static_cast<std::size_t>(level)]; }
    int FillBank(int points);
};

} // namespace Dodi
