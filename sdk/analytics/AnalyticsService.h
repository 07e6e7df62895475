#pragma once

#include "base/EnumNames.h"
#include "base/Fields.h"
#include "base/OrderedMap.h"
#include "sdk/startup/ServicesInitializer.h"

#include <deque>
#include <optional>

namespace Modules::General {

/// Parameters of an event, by their names. Numbers are written as text, with all digits (see AnalyticsEvent::numbers).
using AnalyticsParameters = Base::OrderedMap<std::string, std::string>;

/// Event for the analytics services.
struct AnalyticsEvent {
    enum class Kind : std::int32_t {
        Event,
        Conversion,   // revenue of an ad
        Impression,   // an ad was shown
        UserProperty, // property of the player; the parameter is "value"
    };
    friend ENUM_NAMES(Kind, Event, Conversion, Impression, UserProperty);

    std::string name;
    AnalyticsParameters parameters;
    Kind kind = Kind::Event;
    /// Name of the only service that gets the event; empty: all services.
    std::string service;
    /// Names of the parameters that are numbers.
    std::vector<std::string> numbers;

    void Describe(Base::Fields& f) { FIELDS(f, name, parameters, kind, service, numbers); }
};

/// Id of this installation of the game, and date of its first start.
struct InstallData {
    std::string uid, date;
};

/// Adapter of an outside analytics service.
class IAnalyticsService : public IInitializable {
public:
    /// Name of the service in AnalyticsEvent::service.
    virtual const std::string& Name() const = 0;
    std::string ConsentName() const override { return Name(); }
    /// Name of the service in A/B test configs.
    virtual std::string ModuleName() const { return Name(); }
    /// These two are called before Initialize().
    virtual void SetInstallData(const InstallData& data) = 0;
    virtual void SetDeviceId(const std::string& id) = 0;
    /// Player's id at this service; empty if it is not known yet.
    virtual std::string UserId() const = 0;
    /// The ad through which the player found the game; empty if the service does not track ads.
    virtual AnalyticsParameters ConversionData() const { return {}; }

    /// Ignores events that the service does not support.
    virtual void Send(const AnalyticsEvent& event) = 0;
};

/// Defines which events are not sent to which services, for a share of the players. Optional: the game can register
/// one.
class IEventsSamplingService {
public:
    virtual ~IEventsSamplingService() = default;
    virtual bool IsBlockingEventsEnabledForModule(const std::string& module) const = 0;
    /// Returns names of events and of user properties.
    virtual std::vector<std::string> FindBlockedEventsListForModule(const std::string& module) const = 0;
};

// Names of this game's services. The first analyses how people play, the others which ads have brought them.
namespace AnalyticsServices {
inline constexpr auto Firebase = "Firebase", AppsFlyer = "Appsflyer", Adjust = "Adjust", Facebook = "Facebook";
}

/// Registered by the game before the services start. Events are sent in this order.
struct AnalyticsManagerSettings {
    std::vector<std::shared_ptr<IAnalyticsService>> Services;
};

/// Replacement for services that are not available on a desktop: keeps the latest events in memory.
class LocalAnalyticsService : public IAnalyticsService {
public:
    explicit LocalAnalyticsService(std::string name) : name(std::move(name)) {}

    InstallData installData;
    std::string deviceId;
    bool isConsentAvailable = false;
    /// Result of Initialize(), for tests.
    InitializationStatus status = InitializationStatus::Success;
    /// The latest events, oldest first.
    std::deque<AnalyticsEvent> events;

    const std::string& Name() const override { return name; }
    void SetInstallData(const InstallData& data) override { installData = data; }
    void SetDeviceId(const std::string& id) override { deviceId = id; }
    std::string UserId() const override { return installData.uid; }
    void SetUserConsent(bool isAvailable) override { isConsentAvailable = isAvailable; }
    void Initialize() override { OnServiceInitialized.Raise(*this, status); }
    void Send(const AnalyticsEvent& event) override {
        constexpr std::size_t maxCount = 1000;
        auto converted = ToServiceEvent(event);
        if (!converted) return;
        events.push_back(*std::move(converted));
        if (events.size() > maxCount) events.pop_front();
    }

protected:
    /// Converts an event to the names of this service. Returns nothing for events that the service does not support.
    virtual std::optional<AnalyticsEvent> ToServiceEvent(AnalyticsEvent event) const { return event; }

private:
    const std::string name;
};

} // namespace Modules::General
