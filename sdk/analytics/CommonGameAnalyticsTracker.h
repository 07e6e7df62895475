#pragma once

#include "base/DateTime.h"
#include "base/Signal.h"
#include "engine/time/OwnRoutine.h"

namespace Modules::General {

/// Reports what every game does: on which days after the first one players come back, how long they play at a time and
/// how long in all.
class CommonGameAnalyticsTracker {
public:
    CommonGameAnalyticsTracker();
    CommonGameAnalyticsTracker(const CommonGameAnalyticsTracker&) = delete;

    /// 1, 2, 3, 5 or 7 days after the first; else -1.
    static std::int64_t CurrentRetentionDay();

private:
    static void TrySendRetention();
    void CountPlaytime();

    double sessionStart = 0;
    bool isPlaying = true; // a session that has ended is told once
    float playtime = 0;    // that is not stored yet
    Engine::OwnRoutine counting;
    Base::Connections connections;
};

} // namespace Modules::General
