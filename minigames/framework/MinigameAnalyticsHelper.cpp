/*
 * Builds the events of one run and hands them to ExternalServices::SendEvent(). Step changes and
 * the end carry CommonData(), while events of a single minigame only get its id added. Clicks and
 * undos are counted between two step changes.
 */
#include "minigames/framework/MinigameAnalyticsHelper.h"

#include "engine/app/Application.h"
#include "engine/time/Clock.h"

namespace QuonMinigames {

// Keeps a reference to `services`, which must outlive this object.
MinigameAnalyticsHelper::MinigameAnalyticsHelper(std::string minigameId, const ExternalServices& services)
    : minigameId(std::move(minigameId)), services(services), startedAt(Engine::App().clock.UtcNow()) {}

std::int64_t MinigameAnalyticsHelper::TimeFromStartMS() const {
    return (Engine::App().clock.UtcNow() - startedAt).Ticks() / Base::TimeSpan::TicksPerMillisecond;
}

EventData MinigameAnalyticsHelper::CommonData() const {
    return {{"location_id", services.LocaionId},
            {"quon_id", minigameId},
            {"event_location", std::to_string(services.EventLocation)},
            {"show_count", std::to_string(services.ShowCount)},
            {"time_from_start_ms", std::to_string(TimeFromStartMS())}};
}

void MinigameAnalyticsHelper::OnSceneChanged(const std::string& stateFrom, const std::string& stateTo) {
    // The counters must be copied into the event before they are reset: 7 clicks and 2 undos are
    // sent as "7" and "2", and the next step counts from 0.
    EventData data = CommonData();
    data.insert(data.end(), {{"from_screen", stateFrom},
                             {"to_screen", stateTo},
                             {"total_clicks", std::to_string(totalClicks)},
                             {"undo_clicks", std::to_string(undoClicks)}});
    ResetCounting();
    services.SendEvent("quon_change_scene", data);
}

void MinigameAnalyticsHelper::OnMinigameFinished(bool targetsCompleted, bool isCompleted) {
    EventData data = CommonData();
    // The two values are independent: leaving a minigame without targets sends "1" with "cancel".
    data.insert(data.end(), {{"lvl_result", targetsCompleted ? "1" : "0"}, {"status", isCompleted ? "ok" : "cancel"}});
    services.SendEvent("quon_finish", data);
}

void MinigameAnalyticsHelper::SendEvent(const std::string& id, EventData data) const {
    // An id from the caller is replaced, so the event has exactly one.
    std::erase_if(data, [](const auto& pair) { return pair.first == "quon_id"; });
    data.emplace_back("quon_id", minigameId);
    services.SendEvent(id, data);
}

} // namespace QuonMinigames
