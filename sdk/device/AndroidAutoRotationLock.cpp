/*
 * Takes away the orientations the device may turn to while the phone's setting forbids turning,
 * and puts back the set saved at construction otherwise; checked at construction and whenever the
 * game gains focus.
 */
#include "sdk/device/AndroidAutoRotationLock.h"

#include "engine/app/Application.h"

namespace Modules::General {

AndroidAutoRotationLockService::AndroidAutoRotationLockService() : allowed(Engine::App().device.autorotateTo) {
    if (allowed.count() < 2) return;
    UpdateAutoRotation();
    focusGained = Engine::App().FocusGained.Subscribe([this] { UpdateAutoRotation(); });
}

void AndroidAutoRotationLockService::UpdateAutoRotation() const {
    auto& device = Engine::App().device;
    device.autorotateTo = device.allowsAutorotation ? allowed : Engine::ScreenOrientations();
}

} // namespace Modules::General
