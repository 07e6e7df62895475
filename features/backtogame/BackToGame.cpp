/*
 * Rewards players for a long absence, in steps that are linked through the save. Resume() notes
 * the last visit while the time is still unconfirmed; Begin() turns it into days, chooses an entry
 * of the config and saves its rewards and streak as unclaimed. Show() presents the rewards and
 * pays them through PayRewards() and ActivateAdditionalMoves(). PostStart() gives the streak only
 * when no unclaimed rewards are left, and CompleteMatch3() counts the additional moves down level
 * by level.
 */
#include "features/backtogame/BackToGame.h"

#include "app/economy/Currencies.h"
#include "app/economy/RewardEnroller.h"
#include "app/features/FeaturesManager.h"
#include "app/network/InternetManager.h"
#include "app/notifications/PushNotifications.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "engine/app/Log.h"
#include "engine/text/Languages.h"
#include "features/impassable/ImpassableLevelReward.h"
#include "meta/home/Home.h"
#include "meta/home/LevelStart.h"
#include "meta/match3/WinStreakManager.h"
#include "meta/screens/NoticeWindow.h"
#include "ui/rewards/RewardView.h"
#include "ui/rewards/RewardsWindow.h"

#include <algorithm>
#include <cmath>
#include <functional>

namespace Dodi {

using Base::DateTime;

// A plain function, so that it can be passed to PayRewards(), which takes a function pointer.
static bool IsLives(const RewardInfo& reward) { return reward.Type == "Lives"; }

// With bounds 3 and 6, absences of 3 and 6 days fit and 7 doesn't. A disabled bound is ignored,
// whatever its number.
bool BackToGameFeatureConfig::RewardsData::Fits(int daysOff) const {
    return (minDaysOffBoundDisabled || daysOff >= minDaysOff) && (maxDaysOffBoundDisabled || daysOff <= maxDaysOff);
}

void BackToGameFeatureConfig::RewardsData::Describe(Base::Fields& f) {
    FIELDS(f, minDaysOffBoundDisabled, minDaysOff, maxDaysOffBoundDisabled, maxDaysOff, rewards, segments,
           winStreakType, streakCount);
}

void BackToGameFeatureConfig::Describe(Base::Fields& f) {
    ControllerConfig::Describe(f);
    DescribeAtlases(f);
    REMOTE_FIELDS(f, ApplyRewardPriority, SegmentationGroup, Rewards, PushNotificationsConfig);
    f("Match3LevelButtonLabel", Match3LevelButtonLabel);
}

void BackToGameStorage::Describe(Base::Fields& f) {
    f("IsBonusActive", IsBonusActive)("AdditionalMovesCount", AdditionalMovesCount);
    f("CheatedOfflineDays", CheatedOfflineDays)("NonClaimedRewards", NonClaimedRewards);
    f("NonClaimedStreak", NonClaimedStreak);
}

// --- days of absence

DateTime BackToGameFeatureController::LastVisit() const {
    const auto& common = game.storage.GetOrCreateItem<CommonStorage>();
    // The later date counts, so either of the two is enough to shorten the absence.
    return std::max(common.LastSessionEndDate, common.LastEnterMetaDate);
}

// Picks the segment first, then the first rewards entry that lists this segment and fits the days.
// Without a segment the days alone decide. An entry with no segments is passed over as soon as a
// segment is selected. The result points into config.Rewards, or is null if nothing fits.
const BackToGameFeatureConfig::RewardsData* BackToGameFeatureController::Choose(int daysOff) const {
    const BackToGameFeatureConfig::SegmentInfo* segment = nullptr;
    for (auto& info : config.SegmentationGroup)
        if (Holds(info.condition)) {
            // The loop goes on after a match: if the first and the third condition hold, the third
            // segment is used.
            segment = &info;
            Engine::Log::Message(Base::Format("[back to game feature: ] segment selected: {0}", info.id));
        }
    if (!segment) Engine::Log::Warning("[back to game feature: ] no segment found");
    const auto found = std::ranges::find_if(config.Rewards, [&](auto& entry) {
        const bool isInSegment = !segment || std::ranges::find(entry.segments, segment->id) != entry.segments.end();
        return isInSegment && entry.Fits(daysOff);
    });
    return found == config.Rewards.end() ? nullptr : &*found;
}

void BackToGameFeatureController::Resume() {
    // A date that is already noted stays, so a second call before Begin() can't replace it with a
    // later one.
    if (!visitBefore && MayRun() && !game.time.IsConfirmed()) visitBefore = LastVisit();
}

bool BackToGameFeatureController::IsNeedToBeActive() const {
    // Moves that the player has received remain valid without internet.
    const bool hasMoves = Activated() && save.IsBonusActive;
    // Begin() needs to know how long the player was away.
    const bool canBegin = Activated() || game.time.IsConfirmed();
    // A running bonus of moves is enough without internet. Otherwise internet is needed, and for
    // the first activation a confirmed time as well.
    return IsEnabled() && MayRun() && (hasMoves || (canBegin && game.internet.IsInternetAvailable()));
}

void BackToGameFeatureController::Begin() {
    // Empties visitBefore, so that a later Begin() doesn't count from the same old date again.
    const DateTime last = std::exchange(visitBefore, {}).value_or(LastVisit());
    // Rounds to the nearest day: 2.6 days count as 3, 2.4 days as 2.
    lastOffDays = last == DateTime::Never ? 0 : static_cast<int>(std::lrint((game.now() - last).TotalDays()));
    if (CheatActivated() && save.CheatedOfflineDays >= 1) {
        // The pretended days are reset as they are read and so serve for one start.
        lastOffDays = std::exchange(save.CheatedOfflineDays, 0);
        save.AdditionalMovesCount = 0;
    }
    const auto* chosen = last == DateTime::Never ? nullptr : Choose(lastOffDays);
    // Rewards left unclaimed from an earlier start stay in the save here; only a new choice
    // replaces them.
    if (!chosen || chosen->rewards.empty()) return;
    // Saved, in case the player leaves before they have seen the rewards.
    save.NonClaimedRewards = currentRewards = chosen->rewards;
    save.NonClaimedStreak = chosen->winStreakType == WinStreakType::None ? 0 : chosen->streakCount;
    MarkForSaving();
}

// Ends the bonus of moves only. Unclaimed rewards and the streak stay, which Show() relies on when
// it calls this before the rewards are paid.
void BackToGameFeatureController::End() {
    save.IsBonusActive = false;
    save.AdditionalMovesCount = 0;
    MarkForSaving();
}

std::vector<DeveloperCommand> BackToGameFeatureController::DeveloperCommands() {
    std::vector<DeveloperCommand> commands{{"Reset", [this] { ResetSave_Cheat(); }}};
    // The command keeps its own copy of days, since it runs after the loop has ended.
    for (const int days : {3, 7, 14, 30})
        commands.push_back({Base::Format("Away for {0} days", days), [this, days] { SetOfflineDays_Cheat(days); }});
    return commands;
}

void BackToGameFeatureController::SetOfflineDays_Cheat(int days) {
    SetCheatActivated(true);
    // Takes effect at the next Begin(), which reads this number only while the cheat is activated.
    save.CheatedOfflineDays = days;
    MarkForSaving();
}

void BackToGameFeatureController::ResetSave_Cheat() {
    save.IsBonusActive = false;
    save.AdditionalMovesCount = save.CheatedOfflineDays = 0;
    MarkForSaving();
}

// --- rewards

/// Shows the rewards. They are paid when the player has taken them; until then the window opens at each visit at home.
void BackToGameFeatureController::Show(GameState, Engine::Completion<Shown> done) {
    if (save.NonClaimedRewards.empty()) return done(Shown::Nothing);
    // A copy, because the number of moves is changed below for display and PayRewards() removes
    // entries from the saved list while the window is in use.
    std::vector<RewardInfo> rewards = save.NonClaimedRewards;
    const auto steps = std::ranges::find_if(rewards, &RewardInfo::IsSteps);
    int moves = steps == rewards.end() ? 0 : steps->Amount;
    if (auto* impassable = game.features.FindFeature<ImpassableLevelRewardFeature>();
        impassable && impassable->Activated())
        moves += impassable->TryActivateBonus(); // the window shows the moves of both features together
    const bool hasMoves = steps != rewards.end();
    // With 3 moves here and 2 from the other feature, the window shows 5, and 5 is also what
    // ActivateAdditionalMoves() gets.
    if (hasMoves) steps->Amount = moves; // the window says what the level will add
    End();                               // clears an older bonus

    ReportEvent(
        "returned_bonus_screen_displayed",
        {{"hard_balance", game.currencies.GetHardCurrency()}, {"bonus_moves", moves}, {"unactive_days", lastOffDays}});
    const auto onTaken = [this, moves, rewards] {
        for (const RewardInfo& reward : rewards) {
            // Only moves and lives are looked up as targets. Other rewards are paid when the
            // window's callback below runs.
            auto* target = reward.IsSteps() || IsLives(reward) ? RewardTarget::Find(reward) : nullptr;
            if (!target) continue;
            // Moves and lives take effect as they land. The callback of the window repeats both
            // steps without doubling them: the moves are set, not added, and paid lives have left
            // the saved list.
            landings += target->Landed.Subscribe([this, moves](const RewardInfo& landed) {
                if (landed.IsSteps()) ActivateAdditionalMoves(moves);
                if (IsLives(landed)) PayRewards(IsLives);
            });
        }
    };
    const PaidRewards presents{.titleTerm = "backtogame.title",
                               .rewards = rewards,
                               .hasMore = true,
                               .isPaidLater = true,
                               .text = Engine::Translate("backtogame.text"),
                               .window = "BackToGameRewardWindow",
                               .onTaken = onTaken};
    RewardsWindow::Open(game, presents, [this, moves, hasMoves, done] {
        landings = {};
        // Also if the player has closed the window before the moves landed.
        ActivateAdditionalMoves(hasMoves ? moves : 0);
        // Pays what is still in the saved list, including lives that never landed.
        PayRewards([](auto&) { return true; });
        ReportEvent("returned_bonus_received", {{"bonus_moves", moves}, {"value_changes", RewardsJson(currentRewards)}},
                    {.uid = false, .quest = false});
        done(Shown::Something);
    });
}

/// Pays the saved rewards for which `isMeant` returns true.
void BackToGameFeatureController::PayRewards(bool (*isMeant)(const RewardInfo&)) {
    auto& unpaid = save.NonClaimedRewards;
    // Moves the chosen rewards to the end and keeps the order within both groups: {A, Lives, B}
    // with IsLives becomes {A, B, Lives}, and the returned range holds Lives.
    const auto chosen = std::ranges::stable_partition(unpaid, std::not_fn(isMeant));
    // Copied before the erase below, which invalidates the range.
    std::vector<RewardInfo> rewards(chosen.begin(), chosen.end());
    unpaid.erase(chosen.begin(), chosen.end());
    std::erase_if(rewards, std::mem_fn(&RewardInfo::IsSteps)); // see ActivateAdditionalMoves()
    game.rewards.ApplyRewards(rewards, "BackToGameFeature");
    MarkForSaving();
}

void BackToGameFeatureController::ActivateAdditionalMoves(int moves) {
    // Replaces the earlier number instead of adding to it, so repeated calls with the same value
    // are harmless.
    save.IsBonusActive = moves > 0;
    save.AdditionalMovesCount = moves;
    MarkForSaving();
    if (game.CurrentHome) game.CurrentHome->Display().RefreshCounters();
}

/// Gives the win streak, once all rewards have been taken.
void BackToGameFeatureController::PostStart(GameState, Engine::Completion<Shown> done) {
    // While rewards are unclaimed, the streak stays saved for a later visit. Otherwise it is taken
    // out at once, so that it is given a single time.
    const int streak = save.NonClaimedRewards.empty() ? std::exchange(save.NonClaimedStreak, 0) : 0;
    if (streak < 1) return done(Shown::Nothing);
    MarkForSaving();
    // The streak is already used up here, even if win streaks are disabled.
    if (!game.winStreak.IsEnabled()) return done(Shown::Nothing);
    game.winStreak.GiveStreak(streak);
    const auto answer = [this, done](bool wantsToPlay) {
        // The tutorial of the first bank level leads the player there.
        const bool isTutorialDue = game.CurrentHome && game.CurrentHome->Tutorials().IsNeedShowBankRubberyTutorial();
        // StartLevel() takes over done on this path, so it must not be called here too.
        if (wantsToPlay && !isTutorialDue)
            StartLevel(game, done);
        else
            done(Shown::Something);
    };
    NoticeWindow::Open(game.ui, "BackToGameBonusWindow", {.answer = answer}, ShowingQueueType::EndOfQueue);
}

// Won and lost levels count alike. A bonus of 3 goes to 2, 1 and 0 over three levels, and at 0 it
// ends.
void BackToGameFeatureController::CompleteMatch3(bool, int) {
    if (!save.IsBonusActive) return;
    save.AdditionalMovesCount = std::max(save.AdditionalMovesCount - 1, 0);
    save.IsBonusActive = save.AdditionalMovesCount > 0;
    MarkForSaving();
}

void BackToGameFeatureController::RegisterPushNotifications() {
    static constexpr std::pair<const char*, int> reminders[] = {{"backtogame.pushnotification.severaldays", 3},
                                                                {"backtogame.pushnotification.severaldays2", 8},
                                                                {"backtogame.pushnotification.longTime", 15},
                                                                {"backtogame.pushnotification.maxtime", 28}};
    // All reminders count from the moment of this call: 3, 8, 15 and 28 days ahead in local time.
    for (auto [key, days] : reminders)
        config.PushNotificationsConfig.Register(game.notifications, key,
                                                Engine::App().clock.LocalNow() + Base::TimeSpan::FromDays(days));
}

} // namespace Dodi
