#pragma once

#include "base/DateTime.h"
#include "base/Signal.h"
#include "engine/time/OwnRoutine.h"

namespace Modules::General {

/// Sends events that all games have in common: on which days players return, the length of each session, and the total
/// playing time.
class CommonGameAnalyticsTracker {
public:
    CommonGameAnalyticsTracker();
    CommonGameAnalyticsTracker(const CommonGameAnalyticsTracker&) = delete;

    /// Returns 1, 2, 3, 5 or 7 if this is so many days after the first start, else -1.
    static std::int64_t CurrentRetentionDay();

private:
    /// Sends the event of the current retention day, once. At the first start of the game, stores the date.
    static void TrySendRetention();
    void CountPlaytime();

    double sessionStart = 0;
    bool isPlaying = true; // the end of the session has not been reported yet
    float playtime = 0;    // seconds that are not stored yet
    Engine::OwnRoutine counting;
    Base::Connections connections;
};

} // namespace Modules::General
