/*
 * Passes analytics events to the services, or keeps them until there is a processor.
 * AnalyticsManager holds a waiting list for each kind of event, in memory and in the preferences,
 * and empties it when the next event of that kind finds a processor. AnalyticsProcessor gives the
 * services their install data, starts them and hands an event to the one it names, or to all
 * available ones. ShareInstallation() uses both to pass identifiers from one service to another.
 */
#include "sdk/analytics/AnalyticsManager.h"

#include "base/Guid.h"
#include "engine/app/Application.h"
#include "engine/files/Preferences.h"
#include "engine/time/Clock.h"
#include "sdk/analytics/CommonGameAnalyticsTracker.h"
#include "sdk/device/DeviceInfo.h"
#include "sdk/log/CustomDebug.h"
#include "sdk/privacy/PrivacyManager.h"
#include "sdk/privacy/PrivacyPopups.h"
#include "sdk/services/EventDispatcher.h"
#include "sdk/services/ServiceContainer.h"
#include "sdk/services/Services.h"
#include "sdk/storage/CustomPrefs.h"
#include "sdk/storage/KeyValueStorage.h"

#include <algorithm>
#include <utility>

namespace Modules::General {

namespace {
using Kind = AnalyticsEvent::Kind;
// Must stay in the order of Kind, because WaitingKey() uses the value of the kind as an index. If
// a key changes, events stored under the old one are no longer found.
constexpr std::pair<Kind, const char*> WaitingKeys[] = {{Kind::Event, "analytics_event_cache"},
                                                        {Kind::Conversion, "analytics_conversion_event_cache"},
                                                        {Kind::Impression, "analytics_impression_event_cache"},
                                                        {Kind::UserProperty, "analytics_property_cache"}};
const char* WaitingKey(Kind kind) { return WaitingKeys[static_cast<std::size_t>(kind)].second; }
} // namespace

AnalyticsManager::AnalyticsManager()
    : dataDeleted(EventDispatcher::Subscribe<PrivacyPersonalDataDeletingDetected>([this](auto&) {
          // Both copies must go, or events collected before the deletion would still be sent
          // later.
          waiting.clear();
          for (const auto& [kind, key] : WaitingKeys) Engine::App().preferences.Delete(key);
      })) {
    // Restores what an earlier run stored but couldn't send.
    for (const auto& [kind, key] : WaitingKeys) waiting[kind] = CustomPrefs::Get<Waiting>(key);
}

void AnalyticsManager::Send(AnalyticsEvent event) {
    if (event.kind == Kind::UserProperty)
        CustomDebug::Log("Analytics user property: " + event.name + ": " + event.parameters["value"]);
    const auto* processor = Services::AnalyticsProcessor();
    Waiting& storedEvents = waiting[event.kind];
    const char* const key = WaitingKey(event.kind);
    if (!processor) {
        storedEvents.push_back(std::move(event));
        // The whole list is written at each event, so the events survive if the game ends before
        // there is a processor.
        CustomPrefs::Set(key, storedEvents);
        return;
    }
    if (!storedEvents.empty()) {
        Engine::App().preferences.Delete(key, /*canWait*/ true); // a start would wait for the disk
        // The list is emptied before the first event goes out, so a Send() from within a service
        // doesn't repeat it. Waiting A and B leave before a new C; lists of other kinds wait for
        // an event of their own.
        for (const AnalyticsEvent& earlier : std::exchange(storedEvents, {})) processor->Send(earlier);
    }
    processor->Send(event);
}

// --- AnalyticsProcessor

namespace {

InstallData LoadInstallData() {
    using Vorrel::PersistentStorage;
    constexpr const char *UidKey = "kc_uid", *DateKey = "kc_install_date";
    InstallData data{PersistentStorage::Get(UidKey), PersistentStorage::Get(DateKey)};
    // The pair is replaced as a whole: a stored uid without a date gets a new uid too, so the two
    // belong together.
    if (data.uid.empty() || data.date.empty()) {
        data = {Base::NewGuid(), Engine::App().clock.UtcNow().ToText("MM/dd/yyyy HH:mm:ss")};
        PersistentStorage::Set(UidKey, data.uid);
        PersistentStorage::Set(DateKey, data.date);
    }
    return data;
}

} // namespace

AnalyticsProcessor::AnalyticsProcessor() = default;
AnalyticsProcessor::~AnalyticsProcessor() = default;

void AnalyticsProcessor::InitializeService(ServiceContainer& container, ServiceStart done) {
    const auto* settings = container.GetService<AnalyticsManagerSettings>();
    if (!settings) return done(InitializationStatus::Failed);
    const InstallData installData = LoadInstallData();
    CustomDebug::Log("Install Data: uid " + installData.uid + ", date " + installData.date);
    const std::string deviceId = DeviceInfo::RequestDeviceId();
    std::vector<IInitializable*> services;
    // The data must be set before Initialize(), so that a service has it when it starts. The
    // settings keep owning the services; the list holds plain pointers.
    for (auto& service : settings->Services) {
        service->SetInstallData(installData);
        service->SetDeviceId(deviceId);
        services.push_back(service.get());
    }
    Initialize(services, std::move(done));
}

void AnalyticsProcessor::AfterInitializationCallback(InitializationStatus) {
    tracker = std::make_unique<CommonGameAnalyticsTracker>();
}

/// Whether this player's events of this name are not sent to the service (see IEventsSamplingService).
static bool IsBlocked(const IAnalyticsService& service, const std::string& eventName) {
    const auto* sampling = Services::GetService<IEventsSamplingService>();
    const std::string module = service.ModuleName();
    // Without a sampling service nothing is blocked, and a module's list counts only while
    // blocking is enabled for it.
    return sampling && sampling->IsBlockingEventsEnabledForModule(module) &&
           std::ranges::count(sampling->FindBlockedEventsListForModule(module), eventName) > 0;
}

void AnalyticsProcessor::Send(const AnalyticsEvent& event) const {
    // Tells whether a receiver was found, not whether it got the event: a blocked event counts
    // too. So the error below is left to a named service that isn't available, and an event for
    // all services never causes it.
    bool isSent = event.service.empty();
    for (auto* available : AvailableServices()) {
        // The cast holds because InitializeService() starts nothing but the analytics services of
        // the settings.
        auto& service = static_cast<IAnalyticsService&>(*available);
        if (!event.service.empty() && event.service != service.Name()) continue;
        isSent = true;
        if (!IsBlocked(service, event.name)) Engine::Guarded("an analytics service", [&] { service.Send(event); });
    }
    if (isSent) return;
    // In the order of Kind, like WaitingKeys.
    static constexpr const char* actions[] = {"send event to", "send conversion event to", "send impression event to",
                                              "set property in"};
    CustomDebug::LogErrorFormat("Can't {0} service with type {1}. Service is not available",
                                actions[static_cast<std::size_t>(event.kind)], event.service);
}

const IAnalyticsService* AnalyticsProcessor::Find(std::string_view name) const {
    for (auto* available : AvailableServices())
        if (auto& service = static_cast<IAnalyticsService&>(*available); service.Name() == name) return &service;
    return nullptr;
}

// An empty text also stands for a service that isn't available; ShareInstallation() relies on
// this.
std::string AnalyticsProcessor::UserIdAt(std::string_view name) const {
    const auto* service = Find(name);
    return service ? service->UserId() : "";
}

AnalyticsParameters AnalyticsProcessor::ConversionDataAt(std::string_view name) const {
    const auto* service = Find(name);
    return service ? service->ConversionData() : AnalyticsParameters();
}

void ShareInstallation() {
    using namespace AnalyticsServices;
    const auto* processor = Services::AnalyticsProcessor();
    auto* manager = Services::AnalyticsManager();
    if (!processor || !manager) return;
    const std::string firebaseId = processor->UserIdAt(Firebase);
    if (firebaseId.empty())
        CustomDebug::LogError("Failed Firebase Id fetch");
    else
        CustomDebug::Log("Firebase Id fetched: " + firebaseId); // for testers, who search for their own events
    if (auto* privacy = Services::GetService<PrivacyManager>()) privacy->ShareFirebaseId(firebaseId);
    const std::string adjustId = processor->UserIdAt(Adjust);
    manager->Send({"adjust_id", {{"value", adjustId}}, AnalyticsEvent::Kind::UserProperty, Firebase});
    CustomPref<bool> isShared("conversionDataSaveKey");
    // Without an Adjust identifier the flag stays unset, so a later call tries again. Once it is
    // set, the conversion data isn't sent a second time, not even in a later run.
    if (adjustId.empty() || isShared) return;
    isShared = true;
    const InstallData install = LoadInstallData();
    AnalyticsParameters parameters = processor->ConversionDataAt(AppsFlyer);
    // These entries replace any of the same name in the conversion data, which is empty if
    // AppsFlyer isn't available.
    parameters["appsflyerId"] = processor->UserIdAt(AppsFlyer);
    parameters["firebaseId"] = firebaseId;
    parameters["deviceId"] = DeviceInfo::RequestDeviceId();
    parameters["kc_uid"] = install.uid;
    parameters["kc_install_date"] = install.date;
    manager->Send({.name = "af_conversion_data", .parameters = std::move(parameters), .service = Adjust});
}

} // namespace Modules::General
