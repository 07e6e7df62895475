#pragma once

#include "sdk/startup/IInitializableService.h"

namespace Modules::General {

/// Stops the start of the game, with a message, if the A/B test configuration says that the game is not available.
class RemoteAvailabilityService : public IInitializableService {
public:
    using InQueue = InitQueueService<3>;
    void InitializeService(ServiceContainer& services, ServiceStart done) override;
};

} // namespace Modules::General
