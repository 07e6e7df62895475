#pragma once

#include "sdk/startup/IInitializableService.h"

namespace Modules::General {

/// Stops the start of the game where the A/B configuration says that it is not offered.
class RemoteAvailabilityService : public IInitializableService {
public:
    using InQueue = InitQueueService<3>;
    void InitializeService(ServiceContainer& services, ServiceStart start) override;
};

} // namespace Modules::General
