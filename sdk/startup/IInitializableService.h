#pragma once

#include "engine/app/Completion.h"
#include "sdk/startup/InitializationStatus.h"

namespace Modules::General {

class ServiceContainer;

/// Owed by a service that is being started. `Success` and `Warning` let the queue go on, everything else stops it.
using ServiceStart = Engine::Completion<InitializationStatus>;

/// A service that takes its time, or may fail, to become ready.
class IInitializableService {
public:
    virtual ~IInitializableService() = default;
    virtual void InitializeService(ServiceContainer& services, ServiceStart start) = 0;
};

/// How a service class stands in the queue, smaller orders first, and the interface under which it is found once it is
/// ready: `using InQueue = InitQueueService<-250, Scheduler>;`
template <int order, class Interface = void>
struct InitQueueService {
    static constexpr int Order = order;
    using BindTo = Interface;
};

} // namespace Modules::General
