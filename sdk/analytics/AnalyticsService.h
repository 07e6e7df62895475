#pragma once

#include "base/EnumNames.h"
#include "base/Fields.h"
#include "base/OrderedMap.h"
#include "sdk/startup/ServicesInitializer.h"

#include <deque>
#include <optional>

namespace Modules::General {

/// Numbers are written with all their digits. `AnalyticsEvent::numbers` says which ones they are.
using AnalyticsParameters = Base::OrderedMap<std::string, std::string>;

/// Something that the analytics services are told.
struct AnalyticsEvent {
    enum class Kind : std::int32_t {
        Event,
        Conversion,   // money that came in, or something that stands for it
        Impression,   // an ad was seen
        UserProperty, // with its "value"
    };
    friend ENUM_NAMES(Kind, Event, Conversion, Impression, UserProperty);

    std::string name;
    AnalyticsParameters parameters;
    Kind kind = Kind::Event;
    /// The name of the only service that it is for; empty: for all.
    std::string service;
    /// The names of those parameters that are no texts, for services that count with them.
    std::vector<std::string> numbers;

    void Describe(Base::Fields& f) { FIELDS(f, name, parameters, kind, service, numbers); }
};

/// One installation of the game, from its first start on.
struct InstallData {
    std::string uid, date;
};

/// One of the outside services that learn what players do.
class IAnalyticsService : public IInitializable {
public:
    /// By which events are meant for it alone.
    virtual const std::string& Name() const = 0;
    std::string ConsentName() const override { return Name(); }
    /// By which the servers of tests know it.
    virtual std::string ModuleName() const { return Name(); }
    /// Both come before Initialize().
    virtual void SetInstallData(const InstallData& data) = 0;
    virtual void SetDeviceId(const std::string& id) = 0;
    /// As whom it knows this player; empty while it doesn't.
    virtual std::string UserId() const = 0;
    /// What it knows of the ad that has brought him; empty where it knows nothing of ads.
    virtual AnalyticsParameters ConversionData() const { return {}; }

    /// What it has no use for it drops.
    virtual void Send(const AnalyticsEvent& event) = 0;
};

/// Spares services some events, for a share of the players. A game that wants it registers one.
class IEventsSamplingService {
public:
    virtual ~IEventsSamplingService() = default;
    virtual bool IsBlockingEventsEnabledForModule(const std::string& module) const = 0;
    /// The names of events, and of properties of users.
    virtual std::vector<std::string> FindBlockedEventsListForModule(const std::string& module) const = 0;
};

/// Those of this game: how people play, and which ad has brought them.
namespace AnalyticsServices {
inline constexpr auto Firebase = "Firebase", AppsFlyer = "Appsflyer", Adjust = "Adjust", Facebook = "Facebook";
}

/// What a game registers before its services are started, in the order in which they are told things.
struct AnalyticsManagerSettings {
    std::vector<std::shared_ptr<IAnalyticsService>> Services;
};

/// Stands in for a service that cannot be reached from a desktop. What it is told can be read back.
class LocalAnalyticsService : public IAnalyticsService {
public:
    explicit LocalAnalyticsService(std::string name) : name(std::move(name)) {}

    InstallData installData;
    std::string deviceId;
    bool isConsentAvailable = false;
    /// How its start ends.
    InitializationStatus status = InitializationStatus::Success;
    /// The latest ones, oldest first.
    std::deque<AnalyticsEvent> events;

    const std::string& Name() const override { return name; }
    void SetInstallData(const InstallData& data) override { installData = data; }
    void SetDeviceId(const std::string& id) override { deviceId = id; }
    std::string UserId() const override { return installData.uid; }
    void SetUserConsent(bool isAvailable) override { isConsentAvailable = isAvailable; }
    void Initialize() override { OnServiceInitialized.Raise(*this, status); }
    void Send(const AnalyticsEvent& event) override {
        constexpr std::size_t most = 1000;
        auto told = InOwnWords(event);
        if (!told) return;
        events.push_back(*std::move(told));
        if (events.size() > most) events.pop_front();
    }

protected:
    /// None for what it has no use for.
    virtual std::optional<AnalyticsEvent> InOwnWords(AnalyticsEvent event) const { return event; }

private:
    const std::string name;
};

} // namespace Modules::General
