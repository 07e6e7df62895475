/*
 * Grants extra moves to a player who comes back after some days to a hard level that was lost
 * repeatedly. Begin() measures the absence into lastNoGameDays, and both the conditions and the
 * size of the reward are computed from it. Show() asks TryActivateBonus(), which saves the active
 * flag and returns the moves to announce in a window. From then on the saved flag decides whether
 * moves are given, until a won level or the end of the feature clears it.
 */
#include "features/impassable/ImpassableLevelReward.h"

#include "app/network/InternetManager.h"
#include "app/notifications/PushNotifications.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "engine/text/Languages.h"
#include "meta/match3/Match3Progress.h"
#include "ui/rewards/RewardsWindow.h"

#include <algorithm>
#include <ranges>

namespace Dodi {

void ImpassableLevelRewardInfo::Describe(Base::Fields& f) {
    FIELDS(f, minLevel, minNoGameDays)("moves", moves, AnAmount);
    FIELDS(f, rewardMoveSegments);
}

void ImpassableLevelRewardConfig::Describe(Base::Fields& f) {
    ControllerConfig::Describe(f);
    REMOTE_FIELDS(f, EnableFeatureSegments, RewardInfos, MinFailAttemptsHardLevelForActivate,
                  MinFailAttemptsHardLevelForActivateSegments, MinFailAttemptsVeryHardLevelForActivate,
                  MinFailAttemptsVeryHardLevelForActivateSegments, MinNoGameDaysForActivate, ApplyRewardPriority,
                  PushNotificationsConfig);
    f("Match3LevelButtonLabel", Match3LevelButtonLabel);
}

void ImpassableLevelRewardStorage::Describe(Base::Fields& f) {
    f("IsBonusActive", IsBonusActive)("IsRewardWindowShowed", IsRewardWindowShowed)("NoGameDays", NoGameDays);
    f("LoseHardLevelsAmount", LoseHardLevelsAmount)("LastSeenDate", LastSeenDate);
}

// Runs again when the time gets confirmed, and then overwrites the days that were measured with
// the unconfirmed time. A bonus activated in between stays active.
void ImpassableLevelRewardFeature::Begin() {
    const Base::DateTime lastSession = game.storage.GetOrCreateItem<CommonStorage>().LastSessionEndDate;
    // Without a recorded session the absence is 0 days, so a new player does not count as one who
    // returns.
    lastNoGameDays = lastSession == Base::DateTime::Never ? 0 : (game.now() - lastSession).Days();
    // Until the time is confirmed, it may be the one at which the player left.
    if (!game.time.IsConfirmed()) timeUpdate = game.time.TimeUpdated.SubscribeOnce([this] { Begin(); });
}

bool ImpassableLevelRewardFeature::HasAttemptsToPassLevel() const {
    const auto hasFailedOften = [this](int minAttempts, const auto& segments) {
        const auto* segment = FirstSegment(segments);
        // The comparison is strict: with a minimum of 3, attempt 4 is the first that counts. A
        // matching segment replaces the general minimum, even by a lower one.
        return game.progress.GetCurrentLevelAttempt() > (segment ? segment->MinFailAttemptsForActivate : minAttempts);
    };
    switch (Match3Progress::Data().CurrentLevelData.CurrentLevelDifficulty) { // difficulty of the last attempt
    case LevelDifficulty::Hard:
        return hasFailedOften(config.MinFailAttemptsHardLevelForActivate,
                              config.MinFailAttemptsHardLevelForActivateSegments);
    case LevelDifficulty::SuperHard:
        return hasFailedOften(config.MinFailAttemptsVeryHardLevelForActivate,
                              config.MinFailAttemptsVeryHardLevelForActivateSegments);
    default: return false;
    }
}

bool ImpassableLevelRewardFeature::CanActivateBonus() const {
    // A matching segment overrules the general switch in both directions: it can turn the bonus on
    // while Enabled() is false, or off while it is true.
    const auto* segment = FirstSegment(config.EnableFeatureSegments);
    return (segment ? segment->IsEnable : config.Enabled()) && HasAttemptsToPassLevel() &&
           lastNoGameDays >= config.MinNoGameDaysForActivate && game.internet.IsInternetAvailable();
}

int ImpassableLevelRewardFeature::GetM3MovesReward() const {
    const int level = game.progress.GetMainBranchLevelNumber() + 1;
    // Searches from the end, so that entries for higher levels are tried first. With entries for
    // level 10 after 3 days and level 50 after 7 days, a player at level 60 who was away for 4
    // days gets the moves of the first one.
    for (auto& info : std::views::reverse(config.RewardInfos))
        if (info.minLevel <= level && info.minNoGameDays <= lastNoGameDays) {
            const auto* segment = FirstSegment(info.rewardMoveSegments);
            return segment ? segment->Moves : info.moves;
        }
    return 0;
}

void ImpassableLevelRewardFeature::SetBonusActive(bool isActive) const {
    save.IsBonusActive = isActive;
    // Reset in both directions: a new bonus has to be announced, and an ended one must not leave
    // the next one marked as announced.
    save.IsRewardWindowShowed = false;
    save.NoGameDays = std::max(lastNoGameDays, 1);
    MarkForSaving();
}

int ImpassableLevelRewardFeature::TryActivateBonus() {
    const int moves = GetM3MovesReward();
    // A bonus without moves is not activated, since there would be nothing to announce.
    if (!save.IsBonusActive && IsNeedToBeActive() && moves > 0 && CanActivateBonus()) SetBonusActive(true);
    if (!save.IsBonusActive || save.IsRewardWindowShowed) return 0;
    // Set before the caller opens the window, so a further call returns 0 and the same bonus is
    // not announced twice.
    save.IsRewardWindowShowed = true;
    MarkForSaving();
    return moves;
}

void ImpassableLevelRewardFeature::Show(GameState, Engine::Completion<Shown> done) {
    const int moves = TryActivateBonus();
    // Completion is reported on both paths: here at once, or below by the callback of the window.
    if (moves == 0) return done(Shown::Nothing);
    const std::string text = Base::Format(Engine::Translate("impassablelevel.text"), moves);
    RewardsWindow::Open(game,
                        {.titleTerm = "impassablelevel.title",
                         .rewards = {RewardInfo::Steps(moves)},
                         .titleName = "impassablelevel.name",
                         .text = text,
                         .window = "ImpassableLevelRewardsWindow"},
                        [done] { done(Shown::Something); });
}

/// Reminds the player on the day on which the moves would be given. Uses the first entry that fits, while
/// GetM3MovesReward() uses the last one.
void ImpassableLevelRewardFeature::RegisterPushNotifications() {
    // A reminder makes sense only while the moves can still be earned by staying away from a level
    // that has been lost often enough.
    if (save.IsBonusActive || !HasAttemptsToPassLevel()) return;
    const int level = game.progress.GetMainBranchLevelNumber() + 1;
    const auto info =
        std::ranges::find_if(config.RewardInfos, [level](auto& reward) { return reward.minLevel <= level; });
    // Without a fitting entry nothing is registered. An entry with 3 days sets the reminder to
    // three days from now, in local time.
    if (info != config.RewardInfos.end())
        config.PushNotificationsConfig.Register(game.notifications, "impassablelevel.pushnotification.additionalmoves",
                                                Engine::App().clock.LocalNow() +
                                                    Base::TimeSpan::FromDays(info->minNoGameDays));
}

} // namespace Dodi
