#include "minigames/framework/MinigameConfig.h"

#include "engine/app/Application.h"
#include "engine/drawing/Drawing.h"
#include "engine/input/Input.h"
#include "engine/time/Clock.h"

namespace QuonMinigames {

MinigameSystemSettings MinigameSystemSettings::Current() {
    const auto& app = Engine::App();
    return {app.clock.FixedDelta(),   app.clock.Scale(),        app.input.multiTouch,
            app.drawing.antialiasing, app.drawing.particleStep, app.drawing.shadows};
}

void MinigameSystemSettings::Apply() const {
    auto& app = Engine::App();
    app.clock.SetFixedDelta(FixedDeltaTime);
    app.clock.SetScale(TimeScale);
    app.input.multiTouch = MultiTouch;
    app.drawing.antialiasing = Antialiasing;
    app.drawing.particleStep = MaximumParticleDeltaTime;
    app.drawing.shadows = shadows;
}

std::vector<TutorialStage> MinigameConfig::TutorialFor(const std::string& name,
                                                       std::vector<TutorialStage> usual) const {
    const auto own = tutorials.find(name);
    return own == tutorials.end() ? std::move(usual) : own->second;
}

void MinigameConfig::Describe(Base::Fields& f) {
    FIELDS(f, minigameID, displayName, minigameScene, environments, tutorials, targetsEnabled, systemSettings,
           uiSoundsList, voiceFinalRandomSoundsList, finalRenderer, finalSound, chimesLoop, rotateSound,
           chimesLoopDelay, UseVfx);
}

} // namespace QuonMinigames
