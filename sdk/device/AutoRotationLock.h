#pragma once

#include "engine/scene/Component.h"
#include "sdk/startup/IInitializableService.h"

namespace Modules::General {

/// To which sides the picture turns with the device, and whether the player wants that of any game. A window on a
/// desktop stays as it is: this is for whoever shows the game on a phone.
struct ScreenRotation {
    bool autorotateToPortrait = true, autorotateToPortraitUpsideDown = false;
    bool autorotateToLandscapeLeft = false, autorotateToLandscapeRight = false;
    bool isAllowedByPlayer = true; // as his phone says

    static ScreenRotation& Instance();
    int SideCount() const;
};

/// Holds the picture still for as long as the player has switched off that things turn. He does that elsewhere, so it
/// looks each time he comes back.
class AndroidAutoRotationLock final : public Engine::Component {
protected:
    void Created() override;
};

/// Only a game that turns at all needs the lock.
class AndroidAutoRotationLockService final : public IInitializableService {
public:
    using InQueue = InitQueueService<5>;
    void InitializeService(ServiceContainer& services, ServiceStart start) override;
};

} // namespace Modules::General
