#include "minigames/framework/MinigameConfig.h"

#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "engine/time/Clock.h"

namespace QuonMinigames {

MinigameSystemSettings MinigameSystemSettings::Current() {
    const auto& app = Engine::App();
    return {app.clock.FixedDelta(), app.clock.Scale(), app.input.multiTouch};
}

void MinigameSystemSettings::Apply() const {
    auto& app = Engine::App();
    app.clock.SetFixedDelta(FixedDeltaTime);
    app.clock.SetScale(TimeScale);
    app.input.multiTouch = MultiTouch;
}

void MinigameConfig::Describe(Base::Fields& f) {
    FIELDS(f, displayName, minigameScene, environments, targetsEnabled, systemSettings, uiSoundsList,
           voiceFinalRandomSoundsList);
}

} // namespace QuonMinigames
