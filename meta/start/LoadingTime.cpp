/*
 * Measures the start with two stopwatches, one for monitoring and one for profiling, which are
 * paused and resumed together. Begin() starts them and subscribes to the reasons for a pause,
 * SetPaused() counts the reasons that overlap, and End() reports the time and stops both.
 */
#include "meta/start/LoadingTime.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "sdk/analytics/AnalyticsManager.h"
#include "sdk/metrics/Monitoring.h"
#include "sdk/metrics/Profiling.h"
#include "sdk/privacy/PrivacyManager.h"
#include "sdk/services/EventDispatcher.h"
#include "sdk/services/Services.h"

namespace Dodi {

using namespace Modules::General;
using Engine::App;

static constexpr const char *Metric = "game.load", *Stopwatch = "Loading";

void LoadingTime::Begin() {
    Monitoring::Instance().StartStopwatch(Metric, 0);
    Profiling::Instance().StartStopwatch(Stopwatch, 0);
    events += App().FocusLost.Subscribe([this] { SetPaused(true); });
    events += App().FocusGained.Subscribe([this] { SetPaused(false); });
    events += EventDispatcher::Subscribe<PrivacyPlayerIsAsked>([this](auto& asked) { SetPaused(asked.isAsked); });
}

void LoadingTime::SetPaused(bool isPaused) {
    // A resume without a pause is ignored. Counting it would give -1, and the next pause would
    // only bring the count back to 0 and not stop the clock.
    if (!isPaused && pauses == 0) return;
    Engine::Log::Message(
        Base::Format("MainManager. Load profiling try to {0} {1}", isPaused ? "PAUSE" : "RESUME", pauses));
    const bool wasPaused = pauses > 0;
    pauses += isPaused ? 1 : -1;
    // Only the first pause and the last resume reach the stopwatches. Losing the focus (0 to 1)
    // pauses them, a question (1 to 2) and the returning focus (2 to 1) change nothing, and the
    // answer (1 to 0) resumes them.
    if (wasPaused == (pauses > 0)) return; // another pause goes on
    if (isPaused) {
        Monitoring::Instance().PauseStopwatch(Metric);
        Profiling::Instance().PauseStopwatch(Stopwatch);
        Engine::Log::Message("MainManager. Load profiling paused");
    } else {
        Monitoring::Instance().ResumeStopwatch(Metric);
        Profiling::Instance().ResumeStopwatch(Stopwatch);
        Engine::Log::Message("MainManager. Load profiling resumed");
    }
}

void LoadingTime::End() {
    // Cleared first, so that no further event changes the count.
    events.Clear();
    while (pauses > 0) SetPaused(false); // the game may have no focus at the moment
    const double seconds = Profiling::Instance().GetStopwatch(Stopwatch)->Seconds();
    Profiling::Instance().StopStopwatch(Stopwatch, "MainManger. Total loading.");
    if (auto* analytics = Services::AnalyticsManager())
        analytics->Send({.name = "Test",
                         .parameters = {{"LoadingTime", Base::Format("{0}", seconds)}},
                         .service = AnalyticsServices::Facebook});
    Monitoring::Instance().StopStopwatch(Metric);
    Monitoring::Instance().SendMetricsNow();
}

} // namespace Dodi
