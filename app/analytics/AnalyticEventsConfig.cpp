/*
 * Routes the game's analytics events to external services by way of the remote config.
 * AnalyticsRouting listens to Analytics::Sent, finds the settings for each event and turns their
 * flags into service names. SendEvent then flattens the JSON values to text and sends one copy to
 * each of these services. If the player's id has changed since it was last sent, it goes out ahead
 * of the event. Without an analytics manager nothing is sent, and only log lines are written.
 */
#include "app/analytics/AnalyticEventsConfig.h"

#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "sdk/analytics/AnalyticsManager.h"
#include "sdk/log/CustomDebug.h"
#include "sdk/services/Services.h"

#include <algorithm>
#include <set>
#include <utility>

namespace Dodi {

void AnalyticEventsConfig::Describe(Base::Fields& f) {
    BaseFeatureRemoteConfig::Describe(f);
    REMOTE_FIELDS(f, Events, ExtendedEvents, GameEventFlags, DefaultEventFlags);
}

// ExtendedEvents is searched first, so an event that is also in Events gets its own flags. The
// result refers to the config's own data and is no copy: AnalyticsRouting recognizes an event that
// isn't configured by the address of DefaultEventFlags.
const AnalyticsEventSettings& AnalyticEventsConfig::GetEventConfig(const std::string& id) const {
    // If an event is listed twice, the last entry counts.
    for (auto event = ExtendedEvents.rbegin(); event != ExtendedEvents.rend(); ++event)
        if (event->eventId == id) return *event;
    const bool isKnown = std::ranges::find(Events, id, &GameEventData::eventId) != Events.end();
    return isKnown ? GameEventFlags : DefaultEventFlags;
}

namespace {

std::string TextOf(const Engine::Json& value) {
    switch (value.GetKind()) {
    // A missing value becomes empty text, so its key is still sent.
    case Engine::Json::Kind::None: return "";
    case Engine::Json::Kind::Bool: return Base::ToText(value.Bool());
    case Engine::Json::Kind::Text: return value.Text();
    case Engine::Json::Kind::Real: return Base::ToText(value.Real());
    default: return value.ToText();
    }
}

/// Sends the player's id if it has changed. Support uses the same id. It is a part of the save, and moves to other
/// devices with it.
void SendUserId(Modules::General::AnalyticsManager& manager) {
    struct SentUserId {
        std::string id;
    };
    // Returns before the exchange below, so the stored id stays as it was and a later event can
    // send the right one.
    if (!Storage::Get<CommonStorage>()) return;
    const std::string id = CommonSavedData::DeviceId();
    // Stores the new id and compares it with the previous one: after "A" was sent, another "A"
    // returns here, while "B" goes on to Send().
    if (std::exchange(Engine::App().The<SentUserId>().id, id) == id) return;
    manager.Send({.name = "user_id",
                  .parameters = {{"value", id}},
                  .kind = Modules::General::AnalyticsEvent::Kind::UserProperty,
                  .service = Modules::General::AnalyticsServices::Firebase});
    CustomDebug::Log("Analytics: SetUserID: " + id);
}

} // namespace

void SendEvent(const std::string& name, const Engine::Json& values, const std::vector<std::string>& services) {
    auto* manager = Modules::General::Services::AnalyticsManager();
    if (manager) SendUserId(*manager);
    Modules::General::AnalyticsParameters parameters;
    std::string log = "Analytics event: " + name;
    if (!values.Members().empty()) log += "\n==PAYLOAD==\n";
    for (auto& [key, value] : values.Members()) {
        parameters[key] = TextOf(value);
        log += key + ": " + parameters[key] + "\n";
    }
    for (const std::string& service : services) {
        if (manager)
            manager->Send({.name = name, .parameters = parameters, .service = service});
        else
            Engine::Log::Warning("Can't log event " + name + ". AnalyticsManager is null");
        CustomDebug::Log(log);
    }
}

void SetUserProperty(const std::string& name, const std::string& value) {
    // With a manager the call ends here, so both log lines below are written only without one.
    if (auto* manager = Modules::General::Services::AnalyticsManager()) return manager->SetUserProperty(name, value);
    Engine::Log::Warning("Can't set user property " + name + ". AnalyticsManager is null");
    CustomDebug::Log("Analytics user property: " + name + ": " + value);
}

// The handler keeps references to both arguments, so they have to live as long as the connection.
// It reads the config at each event.
AnalyticsRouting::AnalyticsRouting(Analytics& analytics, const AnalyticEventsConfig& config)
    : sent(analytics.Sent.Subscribe(
          [&, unknown = std::set<std::string>()](const std::string& name, const Engine::Json& values) mutable {
              using namespace Modules::General::AnalyticsServices;
              // A template only selects the settings. If Templates maps "step_1" to "tutorial",
              // the event is still sent as "step_1", but to the services of "tutorial".
              const auto eventTemplate = analytics.Templates.find(name);
              const std::string& id = eventTemplate == analytics.Templates.end() ? name : eventTemplate->second;
              const AnalyticsEventSettings& settings = config.GetEventConfig(id);
              // Compares addresses, not flags, so a configured event whose flags equal the
              // defaults isn't reported. insert() succeeds once for each id, which limits the
              // warnings to one.
              if (&settings == &config.DefaultEventFlags && unknown.insert(id).second)
                  Engine::Log::Warning("Analytic event '" + id + "' is not configured, using default settings");
              std::vector<std::string> services;
              for (const auto& [isEnabled, service] :
                   {std::pair(settings.appsflyer, AppsFlyer), {settings.fireBase, Firebase}, {settings.adjust, Adjust}})
                  if (isEnabled) services.emplace_back(service);
              if (!services.empty()) Dodi::SendEvent(name, values, services);
          })) {}

} // namespace Dodi
