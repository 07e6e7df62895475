#pragma once

#include "engine/app/Completion.h"
#include "sdk/startup/InitializationStatus.h"

namespace Modules::General {

class ServiceContainer;

/// Callback with which a service reports the end of its start. After `Success` or `Warning` the queue goes on; any
/// other status stops it.
using ServiceStart = Engine::Completion<InitializationStatus>;

/// Service whose start takes time, or can fail.
class IInitializableService {
public:
    virtual ~IInitializableService() = default;
    /// Starts the service. Calls `done` at once or later.
    virtual void InitializeService(ServiceContainer& services, ServiceStart done) = 0;
};

/// Declares a service class for the InitializationQueue: lower orders start first. `Interface` is the type under which
/// the service is registered when it is ready: `using InQueue = InitQueueService<-250, Scheduler>;`
template <int order, class Interface = void>
struct InitQueueService {
    static constexpr int Order = order;
    using BindTo = Interface;
};

} // namespace Modules::General
