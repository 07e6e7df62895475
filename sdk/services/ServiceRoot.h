#pragma once

#include "sdk/services/EventAggregator.h"
#include "sdk/services/ServiceContainer.h"
#include "sdk/startup/InitializationQueue.h"

namespace Modules::General {

/// What the service SDK keeps for one application, which owns it. Services, EventDispatcher and
/// InitializationQueue::Instance() lead into the one that exists. When it ends, services go from the last to the first.
class ServiceRoot {
    struct Entry {
        explicit Entry(ServiceRoot& root);
        ~Entry();
    } const entry{*this}; // stands while everything below is torn down

public:
    ServiceRoot() = default;
    ServiceRoot(const ServiceRoot&) = delete;

    EventAggregator events;
    ServiceContainer services;
    InitializationQueue queue{services};

    static ServiceRoot& Instance();
};

} // namespace Modules::General
