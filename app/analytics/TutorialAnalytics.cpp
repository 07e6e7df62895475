/*
 * Turns certain game events into tutorial steps, depending on where the player is. The setters
 * update the current place, and each of them rebuilds the table of events that count there. The
 * handlers of MetaSending and MinigameSending look up events in this table and send the steps
 * through Analytics::SendEvent. That method doesn't raise these two signals, so a step can't lead
 * to another one here.
 */
#include "app/analytics/TutorialAnalytics.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"

#include <utility>

namespace Dodi {

// Called on the config's context, with the player's place as the argument. SetMinigame has already
// put the ids in `current` in lower case, so only the config's side is converted. An empty
// MinigameId matches while no minigame is set.
bool TutorialContextData::Matches(const TutorialContextData& current) const {
    // With RoomCanBeNull, a RoomId of "Hall" matches both "Hall" and no room.
    const bool isRoom = AnyRoom || (RoomCanBeNull && current.RoomId.empty()) || RoomId == current.RoomId;
    const bool isMinigame =
        AnyMinigame ||
        (Base::Lower(MinigameId) == current.MinigameId &&
         (MinigameModificationId.empty() || Base::Lower(MinigameModificationId) == current.MinigameModificationId));
    return isRoom && isMinigame && (AnyMatch3Level || Match3LevelNumber == current.Match3LevelNumber);
}

void TutorialContextData::Describe(Base::Fields& f) {
    FIELDS(f, RoomId, RoomCanBeNull, AnyRoom, Match3LevelNumber, AnyMatch3Level, MinigameId, MinigameModificationId,
           AnyMinigame);
}

void TutorialEventData::Describe(Base::Fields& f) {
    FIELDS(f, EventSource, EventId, AnalyticEvent, MaxEventsPerSession);
}

void TutorialEventsConfig::Describe(Base::Fields& f) {
    BaseFeatureRemoteConfig::Describe(f);
    REMOTE_FIELDS(f, Events, AnalyticEventTemplate);
}

TutorialAnalytics::TutorialAnalytics(Analytics& analytics, const TutorialEventsConfig& config)
    : analytics(analytics), config(config) {
    subscriptions += analytics.MetaSending.Subscribe(
        [this](const std::string& name, auto&) { ProcessEvent(TutorialEventSource::QuonMeta, name); });
    subscriptions += analytics.MinigameSending.Subscribe([this](const std::string& name, const Engine::Json& values) {
        using enum Engine::Json::Kind;
        ProcessEvent(TutorialEventSource::Minigame, name);
        // Each drilled hole is a step of its own.
        if (const auto& count = values["drill_counter"]; name == "screws_drill_finished" && count.GetKind() != None)
            ProcessEvent(TutorialEventSource::Minigame,
                         name + "_" + (count.GetKind() == Text ? count.Text() : count.ToText()));
    });
    // Fills the table for the starting place, which has no room, no minigame and level number 0.
    OnContextChanged();
}

void TutorialAnalytics::SetRoomType(std::string roomType) {
    current.RoomId = std::move(roomType);
    OnContextChanged();
}

void TutorialAnalytics::SetMatch3(int levelNumber) {
    current.Match3LevelNumber = levelNumber;
    OnContextChanged();
}

void TutorialAnalytics::SetMinigame(const std::string& id, const std::string& modificationId) {
    current.MinigameId = Base::Lower(id);
    current.MinigameModificationId = Base::Lower(modificationId);
    OnContextChanged();
}

void TutorialAnalytics::ResetMinigameAndMatch3() {
    // Matches only contexts with AnyMatch3Level or with -1 itself. SetMinigame below rebuilds the
    // table for both changes.
    current.Match3LevelNumber = -1;
    SetMinigame("", "");
}

// The limits start anew even if a setter repeats the present place. Changes in the config reach
// the table only here, since it holds copies.
void TutorialAnalytics::OnContextChanged() {
    events.clear();
    sentCounts.clear();
    // If several matching groups have the same source and event, the last one counts.
    for (const auto& group : config.Events)
        if (group.Context.Matches(current))
            for (const auto& event : group.Events) events[{event.EventSource, event.EventId}] = event;
}

void TutorialAnalytics::ProcessEvent(TutorialEventSource source, const std::string& eventId) {
    const auto found = events.find({source, eventId});
    if (found == events.end()) return;
    const TutorialEventData step = found->second; // a copy: handlers may change `events`
    // Compares the count before it is raised: with a limit of 2, the counts 0 and 1 pass and 2 is
    // stopped.
    if (step.MaxEventsPerSession > 0 && sentCounts[eventId]++ >= step.MaxEventsPerSession) return;
    if (!config.AnalyticEventTemplate.empty()) // the server may have added the step: it has no services of its own
        analytics.Templates[step.AnalyticEvent] = config.AnalyticEventTemplate;
    // The template has to be set before this call, because AnalyticsRouting looks it up while it
    // handles the event.
    analytics.SendEvent(step.AnalyticEvent,
                        Engine::Json::Object({{"sound_enabled", !Engine::App().device.mediaMuted}}));
}

} // namespace Dodi
