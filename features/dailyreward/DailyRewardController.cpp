/*
 * Finds out whether the player is owed a daily reward, opens the window for it, pays it and plans
 * a reminder. `save` holds two separate positions, one in the calendar and one on the progress
 * bar; each is the index last taken, and -1 after a restart. Show() first lets PrepareToday()
 * bring them up to date, because the code after it uses Calendar() and Progress() without a null
 * check. The window calls back first into Take(), which pays and moves both positions on, and
 * later to present the rewards.
 */
#include "features/dailyreward/DailyRewardController.h"

#include "app/analytics/Analytics.h"
#include "app/economy/RewardEnroller.h"
#include "app/network/InternetManager.h"
#include "app/notifications/PushNotifications.h"
#include "app/shop/Segments.h"
#include "app/shop/Shop.h"
#include "app/storage/StorageManager.h"
#include "app/time/CheckedTime.h"
#include "app/time/TimeCheckManager.h"
#include "base/Find.h"
#include "base/Random.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/text/Languages.h"
#include "features/dailyreward/DailyRewardWindow.h"
#include "meta/MainManager.h"
#include "sdk/log/CustomDebug.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardsWindow.h"

#include <set>

namespace Dodi {

using Base::DateTime;
using Base::TimeSpan;
using Engine::App;

static constexpr const char* ReminderId = "daily_reward.pushnotification.fast";

DailyRewardEventController::DailyRewardEventController(MainManager& game, const DailyRewardEventConfig& config)
    : GameFeature("DailyRewardEventController", game, config) {
    // The reminders themselves are removed by the PushNotificationsManager.
    resuming = App().Resumed.Subscribe(
        [] { CustomDebug::Log(Base::Format("[DAILY_REWARD] [PUSH] Cancel '{0}'", ReminderId)); });
}

bool DailyRewardEventController::IsNeedToBeActive() const {
    const bool isOnline = game.internet.IsInternetAvailable();
    return (IsEnabled() && IsAvailableByLevel() && isOnline) || CheatActivated();
}

bool DailyRewardEventController::IsStarted() const {
    return save.LastDailyRewardAchievedDate != DateTime::Never &&
           save.LastSuperRewardDayAchievedDate != DateTime::Never && (IsEnabled() || CheatActivated());
}

// --- days

DateTime DailyRewardEventController::Today() const {
    // The offset is added before the time is cut off, so the date changes at midnight of the
    // stored zone. With an offset of 3 hours, 22:30 becomes 01:30 and already counts as the next
    // day.
    return (game.now() + TimeSpan::FromHours(game.time.StoredHourOffset())).Date();
}

int DailyRewardEventController::DaysSinceLast() const { return (Today() - save.LastDailyRewardAchievedDate).Days(); }

const DayRewardsCollection* DailyRewardEventController::Calendar() const {
    return Base::FindBy(config.dayRewardsCollections, save.DayRewardsCollectionId, &DayRewardsCollection::id);
}

const ProgressRewardsCollection* DailyRewardEventController::Progress() const {
    const auto* found = Base::FindBy(config.progressRewardsCollections, save.ProgressRewardsCollectionId,
                                     &ProgressRewardsCollection::id);
    // An empty collection counts as missing, because IsProgressOver() reads its last element with
    // back().
    return found && !found->progressRewards.empty() ? found : nullptr;
}

/// Returns true if the calendar has to start again: after its last day, or after a missed one.
bool DailyRewardEventController::IsCalendarOver() const {
    const auto* calendar = Calendar();
    // The order matters: before the start there may be no date to count from, and a null calendar
    // has no size. With 7 days the calendar is over at index 6, and an empty one at once, since -1
    // >= -1. std::ssize keeps the comparison signed, as the index can be -1.
    return !IsStarted() || !calendar || DaysSinceLast() > 1 || save.DailyRewardLastCollectedDayIndex < -1 ||
           save.DailyRewardLastCollectedDayIndex >= std::ssize(calendar->dayRewards) - 1;
}

/// Returns true if the progress bar has to start again, after its last chest.
bool DailyRewardEventController::IsProgressOver() const {
    const auto* progress = Progress();
    // A missed day has no effect here. back() is the end of the bar only if the chests are sorted
    // by day: with the last chest at day 29, the bar is over after 30 steps.
    return !IsStarted() || !progress || save.SuperRewardLastCollectedDayIndex >= progress->progressRewards.back().day;
}

bool DailyRewardEventController::PrepareToday() const {
    if (DaysSinceLast() < 0 && IsClockSet(game.now())) { // the clock was ahead, maybe by a year
        // With a date left in the future, DaysSinceLast() would stay below 1 until that date has
        // passed. Moved to today it gives 0, and 1 tomorrow.
        save.LastDailyRewardAchievedDate = Today();
        MarkForSaving();
    }
    // Stands before the restarts, so a bar that ended with the last reward keeps its collection
    // and position until the next reward is due.
    if (!IsRewardDue()) return false;
    if (IsCalendarOver()) RestartCalendar();
    if (IsProgressOver()) RestartProgress();
    const auto reportMissing = [](const char* kind, const std::string& id) {
        Engine::Log::Error(Base::Format("{0} rewards collection with id '{1}' not found", kind, id));
        return false;
    };
    // Looked up again, since a restart may have picked an id that the config does not contain.
    // Past these checks the saved index is from -1 to size - 2, so index + 1 in Show() is a valid
    // place in dayRewards.
    const auto* calendar = Calendar();
    if (!calendar || calendar->dayRewards.empty()) return reportMissing("Day", save.DayRewardsCollectionId);
    return Progress() || reportMissing("Super", save.ProgressRewardsCollectionId);
}

// Leaves the dates alone; Take() writes them. After a missed day the calendar therefore still
// counts as over until a reward is taken, and another Show() before that picks again.
void DailyRewardEventController::RestartCalendar() const {
    save.DailyRewardLastCollectedDayIndex = -1;
    save.DayRewardsCollectionId = PickCollection(config.dayRewardsSegments, config.defaultDayRewardsCollectionIds,
                                                 save.DayRewardsCollectionId, "Day rewards");
    MarkForSaving();
}

void DailyRewardEventController::RestartProgress() const {
    save.SuperRewardLastCollectedDayIndex = -1;
    save.ProgressRewardsCollectionId =
        PickCollection(config.progressRewardsSegments, config.defaultProgressRewardsCollectionIds,
                       save.ProgressRewardsCollectionId, "Progress rewards");
    MarkForSaving();
}

/// Returns the id of a random collection for this player. Avoids the previous one, `lastId`, if there are others.
template <class Segment>
std::string DailyRewardEventController::PickCollection(const std::vector<Segment>& segments,
                                                       std::vector<std::string> ids, const std::string& lastId,
                                                       const char* kind) const {
    const Segment* playerSegment = FirstSegmentByPriority(segments, [&](const Segment& segment) {
        const auto [code, isTrue] = game.shop.conditions.Check(segment.condition);
        if (code != ExpressionProcessorErrorCode::Ok)
            Engine::Log::Warning(Base::Format("[DAILY REWARD] [{0}] Condition check error - {1}", kind, code));
        return isTrue;
    });
    if (playerSegment) ids = playerSegment->collectionIds;
    // A single id is kept even if it was the last one. The set also drops duplicates: from a, b, b
    // with the last id a, just b is left.
    if (ids.size() > 1 && !lastId.empty()) {
        std::set<std::string> otherIds(ids.begin(), ids.end());
        otherIds.erase(lastId);
        ids.assign(otherIds.begin(), otherIds.end());
    }
    return App().random.Pick(ids);
}

// --- rewards

void DailyRewardEventController::Show(GameState, Engine::Completion<Shown> done) {
    // PrepareToday() comes last because it can change the save, which must not happen while the
    // feature is inactive.
    if (!Activated() || !IsNeedToBeActive() || !PrepareToday()) return done(Shown::Nothing);
    const int day = save.DailyRewardLastCollectedDayIndex + 1, step = save.SuperRewardLastCollectedDayIndex + 1;
    const auto& rewards = Calendar()->dayRewards[static_cast<std::size_t>(day)].rewards;
    const auto* chest = Progress()->FindChest(step);
    // On a step without a chest this is an empty list. The lambdas below capture by value, which
    // copies the lists behind these references, so the spans given to Take() do not depend on
    // Show() still running.
    const auto& chestRewards = chest ? chest->rewards.RewardInfos : std::vector<RewardInfo>();
    const std::string chestView = chest ? chest->rewards.PackRewardViewId : "";

    const auto fill = [=, this](DailyRewardWindow* window) {
        if (!window) return;
        // The rewards were already taken.
        if (save.SuperRewardLastCollectedDayIndex + 1 != step) return game.ui.HideActiveFrame(*window);
        window->Show(*Calendar(), *Progress(), day, step);
        window->OnTake = [=, this] { Take(rewards, chestRewards); };
        const auto showRewards = [=, this] {
            window->HideWithFade();
            RewardsWindow::Open(
                game, {.rewards = rewards, .show = RewardShow::ForAMoment, .window = "DailyRewardCloseWindow"},
                [=, this] { game.ui.HideActiveFrame(*window); });
        };
        // Runs after Take() has paid. The rewards of the chest come first, and showRewards follows
        // with those of the day.
        window->OnTakeAnimationEnded = [=, this](Engine::SceneObject* source) {
            if (chest && !source) Engine::Log::Error(Base::Format("Couldnt find rewardIndex for - {0}", -1));
            RewardsWindow::Open(game,
                                {.titleTerm = "dailyreward.chest",
                                 .rewards = chestRewards,
                                 .chest = chestView,
                                 .hasMore = true,
                                 .source = source,
                                 .window = "DailyRewardRewardsWindow",
                                 .onTaken = [window] { window->HideWithFade(); }},
                                showRewards);
        };
        ReportRewards("daily_bonus_screen_displayed", rewards, chestRewards);
    };
    // The callback is also called if another window has replaced this one.
    game.ui.Windows->Show<DailyRewardWindow>("DailyRewardWindow", ShowingQueueType::ReplaceServed, fill,
                                             [done] { done(Shown::Something); });
}

void DailyRewardEventController::Take(std::span<const RewardInfo> rewards, std::span<const RewardInfo> chest) const {
    game.rewards.ApplyRewards(rewards, "daily_reward", false);
    game.rewards.ApplyRewards(chest, "daily_reward_chest", false);
    // Reported before the positions move, so that the displayed and the claimed event carry the
    // same numbers.
    ReportRewards("daily_bonus_screen_claimed", rewards, chest);
    ++save.DailyRewardLastCollectedDayIndex;
    ++save.SuperRewardLastCollectedDayIndex;
    save.LastDailyRewardAchievedDate = save.LastSuperRewardDayAchievedDate = Today();
    MarkForSaving();
}

void DailyRewardEventController::ReportRewards(const char* event, std::span<const RewardInfo> rewards,
                                               std::span<const RewardInfo> chest) const {
    Engine::Json json = game.analytics.CommonValues({.quest = false});
    // Counts from 0: the first day is sent as -1 + 1 = 0, although its slot shows 1.
    json.Append("active_day", save.DailyRewardLastCollectedDayIndex + 1);
    json.Append("progress_bar_active_item", save.SuperRewardLastCollectedDayIndex + 1);
    json.Append("bonus_type", RewardsJson(rewards));
    json.Append("progress_bar_bonus", RewardsJson(chest));
    game.analytics.SendEvent(event, json);
}

// --- reminders

/// Reminds the player one hour before the calendar would start again.
void DailyRewardEventController::RegisterPushNotifications() {
    if (!IsNeedToBeActive() || !IsStarted()) return;
    const TimeSpan offset = TimeSpan::FromHours(game.time.StoredHourOffset());
    // The saved date belongs to the stored zone; subtracting the offset leads back to the scale of
    // game.now(). After a reward on Monday the calendar ends at Wednesday 00:00. With an offset of
    // 3 hours that is Tuesday 21:00, and the reminder is set for 20:00.
    const DateTime restart = save.LastDailyRewardAchievedDate + TimeSpan::FromDays(2) - offset;
    // If this is 01:30 in local time, the step below goes back by 1:30 and another hour, to 23:00.
    // 10:00 itself is kept.
    DateTime fire = restart - TimeSpan::FromHours(1);
    // Summer time or a journey may have moved the last hour into the night, when no reminders are sent. Then the
    // reminder comes at 23:00 on the evening before.
    if (const TimeSpan night = fire.ToLocal().TimeOfDay(); night < TimeSpan::FromHours(10))
        fire -= night + TimeSpan::FromHours(1);
    const std::string id = ReminderId;
    if (fire < game.now()) return;
    game.notifications.RegisterTerms(id, id + ".title", id + ".text", fire, restart);
    CustomDebug::Log(Base::Format("[DAILY_REWARD] [PUSH] Register '{0}' ({1})\n{2}\n{3}", id,
                                  fire.ToText("yyyy-MM-dd HH:mm:ss"), Engine::Translate(id + ".title"),
                                  Engine::Translate(id + ".text")));
}

} // namespace Dodi
