#pragma once

#include "sdk/startup/IInitializableService.h"

namespace Modules::General {

enum class UserAuthorizationStatus { NotDetermined, Restricted, Denied, Authorized };

/// Whether the player allows tracking across apps. The devices of this game do not ask for that, so it is never
/// determined.
class AtTrackingManager final : public IInitializableService {
public:
    using InQueue = InitQueueService<-101, AtTrackingManager>;

    void InitializeService(ServiceContainer&, ServiceStart done) override { done(InitializationStatus::Success); }

    UserAuthorizationStatus AuthorizationStatus() const { return UserAuthorizationStatus::NotDetermined; }
    bool IsIDFAAvailable() const { return AuthorizationStatus() == UserAuthorizationStatus::Authorized; }
};

} // namespace Modules::General
