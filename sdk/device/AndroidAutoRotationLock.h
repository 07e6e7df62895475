#pragma once

#include "base/Signal.h"
#include "engine/app/Device.h"
#include "sdk/startup/IInitializableService.h"

namespace Modules::General {

/// Keeps the screen from turning while the player has switched that off for the whole device. A game that has only one
/// orientation is left alone.
class AndroidAutoRotationLockService {
public:
    using InQueue = InitQueueService<5>;

    AndroidAutoRotationLockService();

private:
    void UpdateAutoRotation() const;

    const Engine::ScreenOrientations allowed; // as the game began
    Base::Connection focusGained;
};

} // namespace Modules::General
