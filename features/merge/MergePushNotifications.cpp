/*
 * Works out when a merge event will have something to tell the player and registers a notification
 * for each such time. The candidate times all pass through `announce`, which drops a key without
 * texts in the config and a time that has already passed, so the code after it can propose times
 * freely.
 */
#include "features/merge/MergePushNotifications.h"

#include "app/notifications/PushNotifications.h"
#include "base/Text.h"
#include "features/merge/MergeEvent.h"
#include "meta/MainManager.h"

#include <algorithm>

namespace Dodi {

using Base::DateTime;
using Base::TimeSpan;

void RegisterMergePushNotifications(MainManager& game, const EventInstance& event) {
    const DateTime now = game.now(), end = event.Save.EndDate;
    const auto announce = [&](const std::string& key, DateTime time, DateTime deadline) {
        const auto* const texts = event.Config.PushNotificationsConfig.Find(key);
        if (texts && time >= now)
            game.notifications.RegisterTerms(key, texts->TitleKey, texts->TextKey, time, deadline);
    };
    const auto schedule = [&](const std::string& name, DateTime time) {
        announce("merge.pushnotification." + name, time, end);
    };
    // The next point has its own remaining time and each further one takes a full duration: with 3
    // points missing, 40 s to the next and 120 s per point, this gives 40 + 2 * 120 = 280 s from
    // now.
    if (const int missing = event.GetMaxEnergy() - event.Save.energy; missing > 0)
        schedule("energy_restored",
                 now + TimeSpan::FromSeconds(event.SecondsToNextEnergy(now) +
                                             double(event.Config.EnergyRestoreDurationSec) * (missing - 1)));
    if ((end - now).TotalDays() > 3 && (now - event.Save.LastPlayDate).TotalHours() > 24)
        schedule("half_of_event", now + TimeSpan::FromHours(4));
    // With four days left, only the 3 and 1 day reminders are registered, as the other two times
    // are already past.
    for (const int days : {10, 5, 3, 1})
        schedule(Base::Format("event_ending_{0}days", days), end - TimeSpan::FromDays(days));
    if (const auto& bank = event.Save.Game.Bank)
        schedule("store_budle_updated",
                 std::min(bank->Save.BigBankUpdateTimeFirst, bank->Save.BigBankUpdateTimeSecond));

    // Piggies on the board can give something again after their cooldown.
    std::optional<DateTime> ready;
    if (const auto& cells = event.Save.Game.State.Board)
        for (auto& row : cells->Cells.Rows)
            for (auto& cell : row.Row) {
                if (!cell || cell->Blocker || !cell->Object) continue;
                const auto* piggy = cell->Object->Find<MergeGame::SpawnerMultiMergeableAddonData>();
                // Keeps the earliest cooldown, so a board with several piggies gets one
                // notification. `Latest` lets the first time found win the comparison.
                if (piggy && piggy->SpawnedCount == 0 && piggy->CooldownFinishTime >= now)
                    ready = std::min(ready.value_or(DateTime::Latest), piggy->CooldownFinishTime);
            }
    if (ready) schedule("board_generator_updated", *ready);
    // The key comes complete from the config, so this bypasses `schedule` and its prefix.
    if (event.Pass && event.Pass->HasUnclaimedRewards())
        announce(event.Config.BattlePass.PushNotifications.ClaimRewardsPush.NotificationKey,
                 now + TimeSpan::FromHours(6), DateTime::Latest); // the rewards can still be claimed after the end
}

} // namespace Dodi
