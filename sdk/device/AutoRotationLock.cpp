/*
 * Clears all four orientation flags of the shared ScreenRotation while the player has rotation
 * switched off, and restores them afterwards. The component that does this is added only if more
 * than one orientation is set.
 */
#include "sdk/device/AutoRotationLock.h"

#include "engine/app/Application.h"
#include "engine/scene/Scenes.h"

namespace Modules::General {

using Engine::App;

ScreenRotation& ScreenRotation::Instance() { return App().The<ScreenRotation>(); }

int ScreenRotation::OrientationCount() const {
    return autorotateToPortrait + autorotateToPortraitUpsideDown + autorotateToLandscapeLeft +
           autorotateToLandscapeRight;
}

void AndroidAutoRotationLock::Created() {
    App().scenes.MakeSurvive(Object());
    // `wanted` is a copy taken before the first update, so clearing the shared flags does not lose
    // the orientations to restore.
    const auto update = [wanted = ScreenRotation::Instance()] {
        auto& rotation = ScreenRotation::Instance();
        // The assignment below replaces the whole struct, so the player's setting is read first
        // and written back.
        const bool isAllowed = rotation.isAllowedByPlayer;
        rotation = isAllowed ? wanted : ScreenRotation{false, false, false, false};
        rotation.isAllowedByPlayer = isAllowed;
    };
    update();
    connections += App().FocusGained.Subscribe(update); // the setting may have changed meanwhile
}

void AndroidAutoRotationLockService::InitializeService(ServiceContainer&, ServiceStart done) {
    if (ScreenRotation::Instance().OrientationCount() > 1)
        App().scenes.Add("AndroidAutoRotationLock").Add<AndroidAutoRotationLock>();
    done(InitializationStatus::Success);
}

} // namespace Modules::General
