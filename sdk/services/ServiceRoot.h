#pragma once

#include "sdk/services/EventAggregator.h"
#include "sdk/services/Services.h"
#include "sdk/startup/InitializationQueue.h"

#include <memory>
#include <utility>

namespace Modules::General {

/// What the service SDK keeps for one application, which owns it. Services, EventDispatcher and
/// InitializationQueue::Instance() lead into the one that exists. When it ends, services go from the last to the first.
class ServiceRoot {
    struct Entry {
        explicit Entry(ServiceRoot& root);
        ~Entry();
    } const entry{*this}; // stands while everything below is torn down

public:
    ServiceRoot() : ServiceRoot(std::make_unique<ServiceContainer>()) {}
    /// For applications that want more of their container.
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
