/*
 * Sends events through Analytics and its routing to three local services and compares what each of
 * them received. The configuration chooses the services: flags for events in general, an extended
 * entry for a single one. The first event is sent before AnalyticsProcessor is added and must
 * still arrive, so the order of the steps is part of the test.
 */
#include "app/analytics/AnalyticEventsConfig.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "app/storage/StorageTypes.h"
#include "sdk/analytics/AnalyticsManager.h"
#include "sdk/services/ServiceRoot.h"
#include "tests/TestApplication.h"

using namespace Dodi;
using namespace Modules::General;

namespace {

TEST(AnalyticsRouting, SendsEventsToTheConfiguredServices) {
    TestApplication app;
    ServiceRoot root;
    AnalyticsManagerSettings settings;
    std::map<std::string, std::shared_ptr<LocalAnalyticsService>> services;
    // The map shares each service with the settings, so the test can read the received events at
    // the end.
    for (const char* name : {"Appsflyer", "Firebase", "Adjust"})
        settings.Services.push_back(services[name] = std::make_shared<LocalAnalyticsService>(name));
    root.services.AddSingletonService<AnalyticsManagerSettings>(settings);
    Services::GetOrCreateService<AnalyticsManager>();

    StorageManager storage(SaveFile(TestApplication::Folder() + "/storage.json", "key"));
    RegisterStorageTypes(storage);
    storage.GetOrCreateItem<CommonStorage>().DeviceId = "telephone";

    Analytics analytics;
    AnalyticEventsConfig config;
    config.Events = {{"level_finish"}, {"purchase"}};
    // This entry takes the place of the general flags: Firebase gets no purchase, although its
    // flag is set in the next line.
    config.ExtendedEvents = {{{false, true, true}, "purchase"}}; // to Appsflyer and Adjust, not to Firebase
    config.GameEventFlags.fireBase = true;
    const AnalyticsRouting routing(analytics, config);
    analytics.SendEvent("level_finish", Engine::Json::Object({{"won", true}, {"moves", 5}, {"why", nullptr}}));

    root.queue.AddService<AnalyticsProcessor>().Apply();
    for (int i = 0; i < 3; ++i) app.RunFrame(0.1);
    analytics.SendEvent("purchase", {});
    // No list or template names this event, so it must reach no service.
    analytics.SendEvent("unheard_of", {});
    // The event itself is not listed. The template lets it pass like level_finish, but it keeps
    // its own name.
    analytics.Templates["guide_step_1"] = "level_finish";
    storage.GetOrCreateItem<CommonStorage>().DeviceId = "tablet"; // as if the save of another device had been loaded
    analytics.SendEvent("guide_step_1", {});
    Services::AnalyticsManager()->Send(
        {.name = "last", .kind = AnalyticsEvent::Kind::UserProperty, .service = "Firebase"}); // flushes waiting events

    const auto eventsOf = [&](const char* service) {
        std::string names;
        for (auto& event : services[service]->events)
            if (event.name != "session_start")
                names += event.name + (event.name == "user_id" ? "=" + event.parameters["value"] : "") + " ";
        return names;
    };
    EXPECT_EQ(eventsOf("Firebase"), "level_finish guide_step_1 user_id=telephone last ")
        << "a new device id must be reported only after the next start";
    EXPECT_EQ(eventsOf("Appsflyer"), "purchase ");
    EXPECT_EQ(eventsOf("Adjust"), "purchase ");
    const AnalyticsParameters& values = services["Firebase"]->events.front().parameters;
    // The values arrive as text: true as "True", 5 as "5" and null as an empty string. This needs
    // level_finish to be the first event of the service.
    EXPECT_EQ(values.find("won")->second + values.find("moves")->second + values.find("why")->second, "True5");
}

} // namespace
