#pragma once

#include "base/TypeName.h"
#include "engine/app/Log.h"
#include "sdk/analytics/AnalyticsService.h"
#include "sdk/startup/IInitializableService.h"

#include <map>
#include <memory>

namespace Modules::General {

class CommonGameAnalyticsTracker;

/// Takes everything that is to be told to analytics. What comes before the services have started waits for them, also
/// until the next run of the game.
class AnalyticsManager {
public:
    using InQueue = InitQueueService<-999, AnalyticsManager>;

    AnalyticsManager();

    void Send(AnalyticsEvent event);
    void SendEvent(std::string name, AnalyticsParameters parameters = {}) {
        Send({std::move(name), std::move(parameters)});
    }
    void SetUserProperty(std::string name, std::string value) {
        Send({std::move(name), {{"value", std::move(value)}}, AnalyticsEvent::Kind::UserProperty});
    }
    /// From now on the player is on this screen, by which Firebase sorts what he does.
    void SetScreenName(std::string screenName, std::string screenClass) {
        Send({.name = "screen_view",
              .parameters = {{"screen_name", std::move(screenName)}, {"screen_class", std::move(screenClass)}},
              .service = AnalyticsServices::Firebase});
    }
    /// What goes with the reports of failures, which Firebase collects: more about the game, whose it is, and what has
    /// happened before.
    void SetCrashlyticsUserMetadata(std::string key, std::string value) {
        Send({.name = "crashlytics_key",
              .parameters = {{std::move(key), std::move(value)}},
              .service = AnalyticsServices::Firebase});
    }
    void SetCrashlyticsUserId(std::string userId) {
        SendTo(AnalyticsServices::Firebase, "crashlytics_user_id", std::move(userId));
    }
    void Log(std::string message) { SendTo(AnalyticsServices::Firebase, "crashlytics_log", std::move(message)); }
    /// As whom the game knows the player, for AppsFlyer.
    void SetCustomerUserId(std::string id) { SendTo(AnalyticsServices::AppsFlyer, "customer_user_id", std::move(id)); }

private:
    void SendTo(const char* service, const char* name, std::string value) {
        Send({.name = name, .parameters = {{"value", std::move(value)}}, .service = service});
    }

    using Waiting = std::vector<AnalyticsEvent>;
    std::map<AnalyticsEvent::Kind, Waiting> waiting; // told with the next one of its kind
    Base::Connection dataDeleted;                    // nothing is told then of what came before
};

/// Starts the analytics services of AnalyticsManagerSettings, and hands every event to those that have come up.
class AnalyticsProcessor final : public ServicesInitializer, public IInitializableService {
public:
    using InQueue = InitQueueService<1, AnalyticsProcessor>;

    AnalyticsProcessor();
    ~AnalyticsProcessor() override;

    void InitializeService(ServiceContainer& services, ServiceStart start) override;
    void Send(const AnalyticsEvent& event) const;
    /// The service of this class, when it has started: for what it alone can do.
    template <class T>
    T* GetService() const {
        for (auto* available : AvailableServices())
            if (auto* found = dynamic_cast<T*>(available)) return found;
        Engine::Log::Warning("Service with type " + std::string(Base::TypeName<T>()) + " is empty");
        return nullptr;
    }
    /// As whom this service knows the player; empty where it is not there.
    std::string UserIdAt(std::string_view service) const;
    /// Which ad has brought the player, as this service says.
    AnalyticsParameters ConversionDataAt(std::string_view service) const;

protected:
    void AfterInitializationCallback(InitializationStatus status) override;

private:
    const IAnalyticsService* Find(std::string_view service) const;

    std::unique_ptr<CommonGameAnalyticsTracker> tracker;
};

/// Each service has a name of its own for this installation. Once they all are there, they learn those of the others.
void ShareInstallation();

} // namespace Modules::General
