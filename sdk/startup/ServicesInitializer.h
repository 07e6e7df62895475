#pragma once

#include "base/Lifetime.h"
#include "base/Signal.h"
#include "sdk/startup/IInitializableService.h"

#include <deque>
#include <memory>
#include <string>
#include <thread>
#include <vector>

namespace Modules::General {

/// A module behind a manager: one analytics or advertising library.
class IInitializable {
public:
    virtual ~IInitializable() = default;

    /// Raised by the service when its start has ended, from any thread.
    Base::Signal<IInitializable&, InitializationStatus> OnServiceInitialized;

    /// Whether Initialize() runs on a thread of its own, after PreInitialize() on the main thread.
    virtual bool IsAsyncInitializationEnabled() const { return false; }
    virtual void PreInitialize() {}
    virtual void SetUserConsent(bool isConsentAvailable) = 0;
    virtual void Initialize() = 0;
    /// By which the privacy settings name those that hear of the player's choice: the class, unless it says otherwise.
    virtual std::string ConsentName() const;
};

/// Base of managers that are ready when all their modules have reported. Lists and hooks belong to the main thread.
class ServicesInitializer {
public:
    ServicesInitializer() = default;
    ServicesInitializer(const ServicesInitializer&) = delete;
    virtual ~ServicesInitializer();

    /// The overall result: `Failed` once any service has failed, `None` when there was nothing to start.
    Base::Signal<InitializationStatus> OnInitialized;

protected:
    /// Starts the services one after another, but for those that are being started already. Each is told first whether
    /// the player's data may be used; where nobody asks players, they may. The result comes in a later frame.
    void Initialize(const std::vector<IInitializable*>& services);
    /// For a manager that the game's start waits for: the game goes on without a service that has failed.
    void Initialize(const std::vector<IInitializable*>& services, ServiceStart start);

    const std::vector<IInitializable*>& AvailableServices() const { return availableServices; }

    virtual void BeforeInitializationCallback(InitializationStatus) {}
    virtual void AfterInitializationCallback(InitializationStatus) {}
    virtual void AvailableServicesChanged(IInitializable& /*service*/, bool /*isAvailable*/) {}

private:
    void StartNext();
    void Reported(IInitializable& service, InitializationStatus status);
    void SetAvailable(IInitializable& service, bool isAvailable);
    void PostToMainThread(std::function<void()> work);

    std::vector<IInitializable*> availableServices, initializingServices;
    std::deque<IInitializable*> toStart;
    bool isWorkerBusy = false, isAnyServiceInitializationFailed = false;
    Base::Connections reports;
    Base::Connection waitingStart;
    const std::thread::id mainThread = std::this_thread::get_id();
    Base::Lifetime lifetime; // for work that is still on its way
    std::jthread worker;
};

} // namespace Modules::General
