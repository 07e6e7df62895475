#pragma once

#include "sdk/services/EventAggregator.h"
#include "sdk/services/Services.h"
#include "sdk/startup/InitializationQueue.h"

#include <memory>
#include <utility>

namespace Modules::General {

/// Owner of an application's services, events and start-up queue. There can be only one at a time; Services,
/// EventDispatcher and InitializationQueue::Instance() use it.
class ServiceRoot {
    struct Entry {
        explicit Entry(ServiceRoot& root);
        ~Entry();
    } const entry{*this}; // first member: Instance() works until all others are destroyed

public:
    ServiceRoot() : ServiceRoot(std::make_unique<ServiceContainer>()) {}
    /// For applications with a container class of their own.
    explicit ServiceRoot(std::unique_ptr<ServiceContainer> services) : container(std::move(services)) {}
    ServiceRoot(const ServiceRoot&) = delete;

    EventAggregator events;

private:
    const std::unique_ptr<ServiceContainer> container;

public:
    ServiceContainer& services = *container;
    InitializationQueue queue{services};

    static ServiceRoot& Instance();
};

} // namespace Modules::General
