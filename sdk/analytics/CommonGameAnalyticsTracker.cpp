/*
 * Reports retention days, session lengths and playing time. The constructor settles retention
 * first, opens a session, then subscribes to the application's signals and starts a routine that
 * counts time in each frame. Pausing or quitting closes the session and resuming opens the next
 * one, with isPlaying and sessionStart linking the two.
 */
#include "sdk/analytics/CommonGameAnalyticsTracker.h"

#include "engine/app/Application.h"
#include "engine/time/Clock.h"
#include "sdk/analytics/CommonEvents.h"
#include "sdk/storage/CustomPrefs.h"

#include <algorithm>

namespace Modules::General {
namespace {

constexpr std::int64_t RetentionsDays[] = {1, 2, 3, 5, 7};
constexpr double MinHoursToReturn = 4; // playing past midnight of the first day is no return

constexpr int SaveStep = 30, SendInterval = 300; // seconds of play
constexpr float MaxFrameTime = 1;                // seconds; longer frames are time in the background

const CustomPref<Base::DateTime>& FirstLaunchDate() {
    static const CustomPref<Base::DateTime> date("first_launch");
    return date;
}

} // namespace

CommonGameAnalyticsTracker::CommonGameAnalyticsTracker() {
    TrySendRetention();
    CommonEvents::SendSessionStart();
    auto& application = Engine::App();
    for (auto* signal : {&application.Paused, &application.Quitting})
        connections += signal->Subscribe([this] {
            // Quitting can follow Paused; the flag makes the second signal do nothing, so a
            // session is finished once. The first session is timed from 0 on the clock, as
            // sessionStart is set only on resuming.
            if (!std::exchange(isPlaying, false)) return;
            CommonEvents::SendSessionFinish(static_cast<int>(Engine::App().clock.RealSinceStart() - sessionStart));
        });
    connections += application.Resumed.Subscribe([this] {
        isPlaying = true;
        sessionStart = Engine::App().clock.RealSinceStart();
        CommonEvents::SendSessionStart();
    });
    counting.Start([this]() -> Engine::Routine {
        for (;;) {
            co_await Engine::NextFrame();
            CountPlaytime();
        }
    });
}

std::int64_t CommonGameAnalyticsTracker::CurrentRetentionDay() {
    const Base::DateTime first = FirstLaunchDate(), now = Engine::App().clock.LocalNow();
    if (first == Base::DateTime::Never || (now - first).TotalHours() < MinHoursToReturn) return -1;
    // Counts calendar days from midnight of the first day. After a first start at 23:00, only 2
    // hours have passed at 01:00, so the result is -1; at 09:00 it is 33 hours since that
    // midnight, which gives 1.
    const auto day = static_cast<std::int64_t>((now - first.Date()).TotalDays());
    return std::ranges::find(RetentionsDays, day) == std::end(RetentionsDays) ? -1 : day;
}

void CommonGameAnalyticsTracker::TrySendRetention() {
    const std::int64_t day = CurrentRetentionDay();
    const std::string name = "retention_" + std::to_string(day);
    if (day != -1 && !CustomPrefs::Get<bool>(name)) {
        CommonEvents::Send(name);
        CustomPrefs::Set(name, true);
    } else if (FirstLaunchDate() == Base::DateTime::Never) {
        CustomPrefs::Set("first_launch", Engine::App().clock.LocalNow(), true);
    }
}

void CommonGameAnalyticsTracker::CountPlaytime() {
    playtime += std::min(Engine::App().clock.UnscaledDelta(), MaxFrameTime);
    if (playtime < SaveStep) return;
    playtime = 0;
    CustomPref<int> total("analytics.playtime_seconds");
    // Grows in steps of 30, so it meets the multiples of 300 exactly: 270 becomes 300, and 5
    // minutes are sent.
    total = total + SaveStep;
    if (total % SendInterval == 0) CommonEvents::SendPlaytime(total / 60);
}

} // namespace Modules::General
