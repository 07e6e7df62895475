/*
 * Schedules push notifications for the running event and for the start of the next one.
 * RegisterCascadeReminders works out the moments, and Remind chooses and translates the text and
 * drops what can't be sent. Moments that have passed are filtered in Remind, so the callers
 * needn't check them. Without a running event, endTime is not read.
 */
#include "features/cascade/CascadeReminders.h"

#include "app/notifications/PushNotifications.h"
#include "base/Random.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/text/Languages.h"
#include "features/cascade/CascadeEvent.h"
#include "meta/MainManager.h"

#include <algorithm>

namespace Dodi {

using Base::TimeSpan;
using Engine::App;

static void Remind(const MainManager& game, PushNotificationType type, const std::string& id,
                   const CascadeEventConfig& event, Base::DateTime fire,
                   Base::DateTime tooLate = Base::DateTime::Latest) {
    const auto data = App().content.Load<PushNotificationsData>("Records/PushNotificationsData");
    const auto* info = data ? data->GetNotificationInfo(type) : nullptr;
    if (!info || info->textLocalizationIds.empty() || fire <= game.now()) return;
    const auto& texts = info->textLocalizationIds;
    std::string text = App().random.Pick(texts);
    // For a start reminder the random pick is replaced: first by a text whose id ends with the
    // event's id, then by one containing "default". If neither exists, nothing is registered.
    if (type == PushNotificationType::StartEvent) { // some events have texts of their own
        auto eventText = std::ranges::find_if(texts, [&](auto& term) { return term.ends_with(event.EventId); });
        if (eventText == texts.end())
            eventText =
                std::ranges::find_if(texts, [](auto& term) { return term.find("default") != std::string::npos; });
        if (eventText == texts.end()) return;
        text = *eventText;
    }
    game.notifications.Register(
        id, Base::Format(Engine::Translate(info->titleLocalizationId), Engine::Translate(event.EventName)),
        Engine::Translate(text), fire, 1, tooLate);
}

void RegisterCascadeReminders(MainManager& game, const CascadeEventControllerConfig& config,
                              const CascadeEventConfig* running, Base::DateTime endTime) {
    using enum PushNotificationType;
    if (running) {
        const Base::DateTime start = endTime - TimeSpan::FromMinutes(running->EventDurationTime);
        // The last full day is left to the reminder below. An event of 7 days gets daily reminders
        // on days 1 to 5, with keys ending in 0 to 4, and the last-day one at day 6. An event of 2
        // days gets no daily ones.
        for (int day = 1; day < (endTime - start).Days() - 1; ++day)
            Remind(game, DailyActiveEvent, Base::Format("notification.daily.active.event.key{0}", day - 1), *running,
                   start + TimeSpan::FromDays(day));
        Remind(game, LastDayEvent, "notification.last.day.event.key", *running, endTime - TimeSpan::FromDays(1));
        // The end of the event is passed as the limit, since this text makes no sense afterwards.
        Remind(game, LastHalfHourEvent, "notification.last.half.hour.event.key", *running,
               endTime - TimeSpan::FromMinutes(30), endTime);
    }
    // Events are taken to repeat weekly: a start that is not in the future, even one exactly now,
    // is moved on by 7 days.
    const auto nextStart = [now = game.now()](const CascadeEventConfig& event) {
        const Base::DateTime start = event.When(now).Start;
        return start > now ? start : start + TimeSpan::FromDays(7);
    };
    // The earliest coming start wins. With an empty list min_element returns end, and no start
    // reminder is registered.
    const auto next = std::ranges::min_element(config.cascadeEventsConfigs, {}, nextStart);
    if (next != config.cascadeEventsConfigs.end())
        Remind(game, StartEvent, "notification.start.event.key", *next, nextStart(*next));
}

} // namespace Dodi
