#pragma once

#include "engine/scene/Component.h"
#include "sdk/startup/IInitializableService.h"

namespace Modules::General {

/// Orientations to which the screen may rotate, and whether the player allows rotation at all. Has no effect on desktop
/// windows: it is read by the code that shows the game on a phone.
struct ScreenRotation {
    bool autorotateToPortrait = true, autorotateToPortraitUpsideDown = false;
    bool autorotateToLandscapeLeft = false, autorotateToLandscapeRight = false;
    bool isAllowedByPlayer = true; // setting of the phone

    static ScreenRotation& Instance();
    /// Returns to how many orientations the screen may rotate.
    int OrientationCount() const;
};

/// Stops the rotation of the screen while the player has disabled it in the settings of the phone. Checks the setting
/// whenever the game gets the focus.
class AndroidAutoRotationLock final : public Engine::Component {
protected:
    void Created() override;
};

/// Adds the AndroidAutoRotationLock, if the game can rotate.
class AndroidAutoRotationLockService final : public IInitializableService {
public:
    using InQueue = InitQueueService<5>;
    void InitializeService(ServiceContainer& services, ServiceStart done) override;
};

} // namespace Modules::General
