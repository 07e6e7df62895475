/*
 * Runs a pass in which players collect keys, complete levels with them and claim rewards on a free
 * and a premium track. The config is chosen by date, and a saved pass is matched to its config
 * again by id or key. The controller first brings the saved levels in line with the config, so
 * that a record's position equals its level number. AddScore then fills the levels in order and
 * passes what is left to a bank of gold. Claiming only marks rewards as taken in the save and
 * returns them; giving them to the player is up to the caller.
 */
#include "features/battlepass/BattlePass.h"

#include "app/economy/Amounts.h"
#include "app/features/EventTimes.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/text/Languages.h"
#include "features/common/AlikeRewards.h"

#include <algorithm>
#include <array>

namespace Dodi {

using Base::DateTime;
using Base::TimeSpan;

// Shared by the limits of the config and of the save, so that a bank filled up to the highest
// limit a config may set still fits the range of the save.
static constexpr int MaxBankGold = 1'000'000, MaxPointsForBankGold = 10'000;

// --- configs and records

void BattlePassLevelConfig::Describe(Base::Fields& f) {
    FIELDS(f, Level, FreeRewards, PremiumRewards)("Goal", Goal, AnAmount);
}

void BattlePassEventConfig::StartEventTimeInfo::Describe(Base::Fields& f) {
    f("DayNumberOfStart", DayNumberOfStart, {.atLeast = 1, .atMost = 31})("HourOfStart", HourOfStart, AnHour);
    FIELDS(f, EndMonthMinutesOffset);
}

void BattlePassEventConfig::Describe(Base::Fields& f) {
    FIELDS(f, Levels, NameKey, InAppId, SkinId, EventDateConfig);
    // 0 stands for no fixed month: When then uses the month of the date it is given.
    f("MonthNumber", MonthNumber, {.atLeast = 0, .atMost = 12});
    f("LivesLimitBonus", LivesLimitBonus, AnAmount);
    f("BankGoldLimit", BankGoldLimit, {.atLeast = 0, .atMost = MaxBankGold});
    // Must not be 0: Stage and HasNewStage divide by it, and FillBank would never get through its
    // points. BankKeys divides by BonusGoldAmount in the same way.
    f("PointsForBankGold", PointsForBankGold, {.atLeast = 1, .atMost = MaxPointsForBankGold});
    f("BonusGoldAmount", BonusGoldAmount, APositiveAmount);
    FIELDS(f, BuyPremiumBonus, HasBuyPremiumBonus, HasBuyPremiumPackBonus, PushNotifications);
    // Brings the levels into rising order however the config lists them; entries with the same
    // number keep their order.
    std::ranges::stable_sort(Levels, {}, &BattlePassLevelConfig::Level);
}

void BattlePassEventConfig::BattlePassPushNotificationConfig::Describe(Base::Fields& f) {
    FIELDS(f, EventStartedPush, EventEndedPush, ClaimRewardsPush);
}

// Adds up only the hard currency: entries of 100 and 50 give 150, and other rewards are left out.
int BattlePassEventConfig::CoinsForBuyers() const {
    int coins = 0;
    for (const RewardInfo& reward : PackForBuyers().RewardInfos)
        if (reward.IsHardCurrency()) coins += reward.Amount;
    return coins;
}

std::string BattlePassEventConfig::Term(const std::string& suffix) const {
    const std::string prefix = NameKey == "battlepass.name.halloween"        ? "halloweenpass."
                               : NameKey == "battlepass.name.christmasmerge" ? "christmasspass."
                                                                             : "battlepass.";
    // The choice is made for a single term, so a themed pass needs texts only where it differs. A
    // missing "halloweenpass." term falls back to the "battlepass." term with the same suffix.
    return (Engine::App().languages.Has(prefix + suffix) ? prefix : "battlepass.") + suffix;
}

std::string BattlePassEventConfig::PremiumName() const {
    const std::string premiumTerm = NameKey + ".premium";
    return Engine::Translate(Engine::App().languages.Has(premiumTerm) ? premiumTerm : NameKey);
}

void BattlePassFeatureConfig::BattlePassConfigData::Describe(Base::Fields& f) {
    FIELDS(f, BattlePassConfigs, BankItemOrder, ActivatePremiumItemPrefab, BattlePassBankItemPrefab,
           OutOfMovesBuyPremiumPrefab, FlyingChipPrefab, MetaWidgetConfig);
    // A pass without levels takes those of the last pass in the list. If that one has none either,
    // they stay empty, and GetConfigForDate and Find pass over such a config.
    for (auto& pass : BattlePassConfigs)
        if (pass.Levels.empty()) pass.Levels = BattlePassConfigs.back().Levels;
}

void BattlePassFeatureConfig::Describe(Base::Fields& f) {
    EventControllerConfig::Describe(f);
    REMOTE_FIELDS(f, SkinAtlasRefData, UseMainScreenPrewarm);
    f.Remote("Data", Data, {.required = true});
}

void BattlePassLevelSave::Describe(Base::Fields& f) {
    f("LevelNumber", LevelNumber)("CurrentProgress", CurrentProgress)("LastPresentedProgress", LastPresentedProgress);
    f("FreeRewardClaimed", FreeRewardClaimed)("PremiumRewardClaimed", PremiumRewardClaimed);
}

void BattlePassSave::Describe(Base::Fields& f) {
    f("ConfigId", ConfigId)("InstanceId", InstanceId)("StartDate", StartDate)("EndDate", EndDate);
    f("LevelProgress", LevelProgress)("IsPremiumActive", IsPremiumActive)("IsStartWindowShown", IsStartWindowShown);
    f("IsPremiumActivateWindowShown", IsPremiumActivateWindowShown);
    f("LastCompletedTutorialStep", LastCompletedTutorialStep)("FirstTimeRewardsTreeShown", FirstTimeRewardsTreeShown);
    f("Closed", Closed)("Disposed", Disposed)("BankGold", BankGold, {.atLeast = 0, .atMost = MaxBankGold});
    f("BonusGoldProgress", BonusGoldProgress, {.atLeast = 0, .atMost = MaxPointsForBankGold});
    f("BankClaimed", BankClaimed)("LastPresentedBankKeys", LastPresentedBankKeys);
}

bool BattlePassFeatureSave::MigrateFormPrevVersion(StorageManager&, const StorageItem& previous) {
    const auto* old = dynamic_cast<const BattlePassFeatureSaveV1*>(&previous);
    if (!old) return false;
    BattlePasses = old->BattlePasses;
    // In the older save a closed pass may not be marked as disposed; here closed implies disposed.
    // A mark that is already set stays.
    for (auto& pass : BattlePasses) pass.Disposed |= pass.Closed;
    return true;
}

// --- dates

auto BattlePassEventConfig::When(DateTime now) const -> Window {
    // The window lies in the year of now, and in its month too if no month is set.
    const int month = MonthNumber > 0 ? MonthNumber : now.Month();
    const DateTime first(now.Year(), month, 1); // some months have no 31st
    // Counts days from the 1st, so day 31 of a month with 30 days becomes the 1st of the next one
    // instead of an invalid date.
    const DateTime start = first + TimeSpan::FromDays(EventDateConfig.DayNumberOfStart - 1) +
                           TimeSpan::FromHours(EventDateConfig.HourOfStart);
    // The end is counted from the start of the following month: for October, an offset of 90
    // minutes means 1 November, 01:30.
    return {start, first.AddMonths(1) + TimeSpan::FromMinutes(EventDateConfig.EndMonthMinutesOffset)};
}

const BattlePassEventConfig* BattlePassFeatureConfig::GetConfigForDate(DateTime date) const {
    // If several passes are open on the date, the first in the list wins. The pointer leads into
    // Data and is valid only while that list stays unchanged.
    const auto& passes = Data.BattlePassConfigs;
    const auto isOpen = [&](auto& candidate) {
        return !candidate.Levels.empty() && candidate.When(date).Contains(date);
    };
    const auto found = std::ranges::find_if(passes, isOpen);
    return found == passes.end() ? nullptr : &*found;
}

const BattlePassEventConfig* BattlePassFeatureConfig::Find(const BattlePassSave& pass) const {
    const auto& passes = Data.BattlePassConfigs;
    const auto find = [&](auto matches) -> const BattlePassEventConfig* {
        // Ids are built for the start date of the saved pass, not for today, so the match does not
        // depend on when it is made.
        const auto found = std::ranges::find_if(passes, [&](auto& candidate) {
            return !candidate.Levels.empty() && matches(candidate.Id(pass.StartDate));
        });
        return found == passes.end() ? nullptr : &*found;
    };
    // The whole list is searched for the exact id before keys are compared. In a single run, an
    // earlier config with the same key could win over the one with the exact id.
    const auto* found = find([&](const std::string& id) { return id == pass.ConfigId; });
    return found ? found : find([&](const std::string& id) { return pass.KeyOf(id, pass.StartDate) == pass.Key(); });
}

// --- tutorial

/// A player who has claimed the first reward does not need the tip about it.
BattlePassTutorialController::BattlePassTutorialController(BattlePassSave& save) : save(save) {
    if (save.LastCompletedTutorialStep >= PremiumRewardTip) {
        Engine::Log::Warning("Skip not completed tutorial");
        save.LastCompletedTutorialStep = Finished;
    }
    // Levels are numbered from 0, so this is the record of the first one. It is searched for by
    // number, since the controller may not have sorted the records yet.
    const auto first = std::ranges::find(save.LevelProgress, 0, &BattlePassLevelSave::LevelNumber);
    if (first != save.LevelProgress.end() && first->FreeRewardClaimed) OnTutorialStepFinished(FreeRewardTip);
}

// An active premium pass ends the tutorial whatever the last step was.
int BattlePassTutorialController::CurrentStep() const {
    const int lastStep = save.LastCompletedTutorialStep;
    return lastStep >= Finished || save.IsPremiumActive ? int(Finished) : lastStep + 1;
}

void BattlePassTutorialController::OnTutorialStepFinished(int completedStep) const {
    // The maximum keeps a late report of an earlier step from setting the tutorial back.
    // Completing the premium tip finishes it at once.
    const int lastStep = std::max(save.LastCompletedTutorialStep, completedStep);
    save.LastCompletedTutorialStep = lastStep >= PremiumRewardTip ? int(Finished) : lastStep;
}

// --- progress

/// Sorts the records of the levels by number and adds missing ones; records without a level stay behind them. If a
/// level needs more keys now, it still counts as completed for players who have won keys after it.
BattlePassController::BattlePassController(const BattlePassEventConfig& config, BattlePassSave& save)
    : Config(config), Save(save) {
    auto& records = save.LevelProgress;
    // Read before the loop, which fills the list. A new pass has no records at all, and that is no
    // reason to log an error for its levels.
    const bool isNew = records.empty();
    for (int level = 0; level < LevelCount(); ++level) {
        // Taken anew in each round, because insert may move the storage of the vector.
        const auto position = records.begin() + level;
        const auto record = std::ranges::find(position, records.end(), level, &BattlePassLevelSave::LevelNumber);
        if (record != records.end()) {
            // Moves the record to its place and shifts those in between back by one. Records 2, 0,
            // 1 become 0, 2, 1 and then 0, 1, 2.
            std::rotate(position, record, record + 1);
            continue;
        }
        if (!isNew) Engine::Log::Error(Base::Format("Level {0} save not found", level));
        records.insert(position, {.LevelNumber = level});
    }
    // Points reach the bank only after all levels are completed, so anything in it counts as
    // progress after the last level.
    bool hasLaterProgress = save.BankGold > 0 || save.BonusGoldProgress > 0;
    // Goes backwards to know whether a later level has keys. With progress 10, 10, 3 and goals 15,
    // 10, 8, the last level stays at 3, the middle one at 10, and the first is raised to 15. A
    // level without any keys, such as one just inserted, is left at 0.
    for (int level = LevelCount() - 1; level >= 0; --level) {
        auto& record = records[static_cast<std::size_t>(level)];
        if (hasLaterProgress && record.CurrentProgress > 0)
            record.CurrentProgress = std::max(record.CurrentProgress, Goal(level));
        hasLaterProgress |= record.CurrentProgress > 0;
    }
}

// Stops at the first incomplete level. With all of them completed, the result is LevelCount(),
// which is not a valid level, so callers must check or limit it before they look up a record.
int BattlePassController::ActualLevel() const {
    int level = 0;
    while (level < LevelCount() && IsCompleted(level)) ++level;
    return level;
}

std::vector<int> BattlePassController::GetNotPresentedLevelsChain() const {
    std::vector<int> chain;
    // Starts at the first level whose progress has not been shown yet and then takes all up to the
    // actual one, changed or not. With changes from level 1 on and actual level 3, the chain is 1,
    // 2, 3.
    for (int level = 0; level <= std::min(ActualLevel(), LevelCount() - 1); ++level)
        if (!chain.empty() || LevelOf(level).LastPresentedProgress != Progress(level)) chain.push_back(level);
    return chain;
}

bool BattlePassController::HasNewStage() const {
    // For the bank, only full steps count: with 100 points a step, going from 190 shown to 250 is
    // a new stage, from 110 to 150 is not.
    const int step = Config.PointsForBankGold;
    return std::ranges::any_of(GetNotPresentedLevelsChain(), [this](int level) { return IsCompleted(level); }) ||
           BankKeys() / step > Save.LastPresentedBankKeys / step;
}

int BattlePassController::BankKeys() const {
    // Turns the gold back into the points it took: 150 gold at 50 a step, with 100 points a step
    // and 30 in progress, gives 330. Needs 64 bits, because a million steps of 10,000 points
    // exceed an int.
    const std::int64_t steps = Save.BankGold / Config.BonusGoldAmount;
    return AddLimited(Save.BonusGoldProgress, steps * Config.PointsForBankGold);
}

// Bank steps continue the count of the levels: after 30 levels, 330 bank keys at 100 a step give
// stage 33.
int BattlePassController::Stage() const {
    return AllLevelsCompleted() ? LevelCount() + BankKeys() / Config.PointsForBankGold : ActualLevel();
}

int BattlePassController::StageKeys() const {
    if (!AllLevelsCompleted()) return Progress(ActualLevel());
    // A full bank has no step in progress, its counter being back at 0, so a whole step is
    // reported to show the bar as full.
    return Save.BankGold >= Config.BankGoldLimit ? Config.PointsForBankGold : Save.BonusGoldProgress;
}

int BattlePassController::TotalKeysProgress() const {
    int points = BankKeys();
    for (int level = 0; level < LevelCount(); ++level) points = AddLimited(points, Progress(level));
    return points;
}

// Returns whether at least one point was used: false if levels and bank are full, or if amount is
// not positive. Points can run through several levels: with 7 of 10 keys, 5 more put 3 into this
// level and 2 into the next.
bool BattlePassController::AddScore(int amount) {
    const int initialAmount = amount;
    while (amount > 0 && !AllLevelsCompleted()) {
        const int level = ActualLevel();
        const int taken = std::min(amount, Goal(level) - Progress(level));
        LevelOf(level).CurrentProgress += taken;
        amount -= taken;
        // Raised once for each level completed, after its keys are stored, so a handler already
        // sees the new progress.
        if (IsCompleted(level)) StageCompleted.Raise();
    }
    return FillBank(amount) < initialAmount;
}

/// Returns the points that did not fit in.
int BattlePassController::FillBank(int points) {
    while (points > 0 && Save.BankGold < Config.BankGoldLimit) {
        // With 80 of 100 points in the step, 50 more complete it with 20, and the other 30 start
        // the next step.
        const int taken = std::min(points, Config.PointsForBankGold - Save.BonusGoldProgress);
        Save.BonusGoldProgress += taken;
        points -= taken;
        if (Save.BonusGoldProgress < Config.PointsForBankGold) continue;
        Save.BonusGoldProgress = 0;
        // The last step may bring less gold than the others: with 50 a step and a limit of 120,
        // the bank goes 50, 100, 120. After that the loop ends and remaining points are returned.
        Save.BankGold = std::min(Save.BankGold + Config.BonusGoldAmount, Config.BankGoldLimit);
        StageCompleted.Raise();
    }
    return points;
}

// --- rewards

void BattlePassController::ActivatePremium() {
    Save.IsPremiumActive = true;
    // The controller's constructor has sorted the records, so the front one is level 0. Its
    // premium reward counts as taken from here on, and CanClaim refuses it.
    if (!Save.LevelProgress.empty()) Save.LevelProgress.front().PremiumRewardClaimed = true;
}

bool BattlePassController::IsClaimed(int level, Track track) const {
    return track == Track::Free ? LevelOf(level).FreeRewardClaimed : LevelOf(level).PremiumRewardClaimed;
}

/// Some levels have a reward on one track only.
bool BattlePassController::CanClaim(int level, Track track) const {
    // Premium rewards are not lost without the premium pass: they become claimable for levels
    // completed earlier as soon as it is activated.
    if (!IsCompleted(level) || IsClaimed(level, track)) return false;
    const BattlePassLevelConfig& config = ConfigOf(level);
    return track == Track::Free ? !config.FreeRewards.RewardInfos.empty()
                                : Save.IsPremiumActive && !config.PremiumRewards.RewardInfos.empty();
}

std::vector<RewardInfo> BattlePassController::Claim(int level, Track track) {
    // A second claim of the same reward ends here with an empty list, so callers such as
    // ClaimAllRewardsAndBank need no check of their own.
    if (!CanClaim(level, track)) return {};
    BattlePassLevelSave& save = LevelOf(level);
    const BattlePassLevelConfig& config = ConfigOf(level);
    (track == Track::Free ? save.FreeRewardClaimed : save.PremiumRewardClaimed) = true;
    return (track == Track::Free ? config.FreeRewards : config.PremiumRewards).RewardInfos;
}

int BattlePassController::AvailableUnclaimedRewardAmount() const {
    int count = 0;
    // A level can add up to two, one for each track.
    for (int level = 0; level < LevelCount(); ++level)
        count += int(CanClaim(level, Track::Free)) + int(CanClaim(level, Track::Premium));
    return count;
}

// Looks neither at the premium state nor at what has been claimed, so the list is the same before
// and after a purchase. Levels without a premium reward add their empty pack.
std::vector<FeatureRewardPackConfig> BattlePassController::PacksForBuyers() const {
    std::vector<FeatureRewardPackConfig> packs;
    for (int level = 0; level < LevelCount(); ++level)
        if (IsCompleted(level)) packs.push_back(ConfigOf(level).PremiumRewards);
    return packs;
}

bool BattlePassController::CanClaimBank() const {
    // Unlike level rewards, the bank can be claimed only once the pass is closed.
    return Save.IsPremiumActive && !Save.BankClaimed && Save.BankGold > 0 && Save.Closed;
}

std::vector<RewardInfo> BattlePassController::ClaimBank() {
    if (!CanClaimBank()) return {};
    // Only the flag prevents a second payout. BankGold keeps its value, which BankKeys and Stage
    // still calculate with.
    Save.BankClaimed = true;
    return {RewardInfo::HardCurrency(Save.BankGold)};
}

std::vector<RewardInfo> BattlePassController::ClaimAllRewardsAndBank() {
    std::vector<RewardInfo> rewards;
    // Levels go in rising order, free before premium, and the bank comes last. While the pass is
    // not closed, ClaimBank adds nothing and the gold stays for later.
    for (int level = 0; level < LevelCount(); ++level)
        for (const Track track : {Track::Free, Track::Premium}) AddAlike(rewards, Claim(level, track));
    AddAlike(rewards, ClaimBank());
    return rewards;
}

} // namespace Dodi
