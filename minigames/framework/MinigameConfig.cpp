#include "minigames/framework/MinigameConfig.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/drawing/Drawing.h"
#include "engine/input/Input.h"
#include "engine/time/Clock.h"
#include "engine/window/Screen.h"

namespace QuonMinigames {

MinigameSystemSettings MinigameSystemSettings::Current() {
    const auto& app = Engine::App();
    return {app.clock.FixedDelta(),          app.clock.Scale(),        app.input.multiTouch,
            app.drawing.antialiasing,        app.drawing.particleStep, app.drawing.shadows,
            app.screen.frameRate > 0 ? 0 : 1};
}

void MinigameSystemSettings::Apply() const {
    auto& app = Engine::App();
    app.clock.SetFixedDelta(FixedDeltaTime);
    app.clock.SetScale(TimeScale);
    app.input.multiTouch = MultiTouch;
    app.drawing.antialiasing = Antialiasing;
    app.drawing.particleStep = MaximumParticleDeltaTime;
    app.drawing.shadows = shadows;
    constexpr int usualRate = 60;
    if ((VSync > 0) != (app.screen.frameRate <= 0)) app.screen.frameRate = VSync > 0 ? 0 : usualRate;
}

std::vector<TutorialStage> MinigameConfig::FindTutorial(const std::string& name,
                                                        const std::vector<TutorialStage>& usual) const {
    const auto own = tutorials.find(name);
    const std::vector<TutorialStage>& found = own == tutorials.end() ? usual : own->second;
    if (found.empty()) Engine::Log::Error("Tutorial not found!");
    return found;
}

void MinigameConfig::Describe(Base::Fields& f) {
    FIELDS(f, minigameID, displayName, minigameScene, environments, tutorials, targetsEnabled, systemSettings,
           uiSoundsList, voiceFinalRandomSoundsList, finalRenderer, finalSound, chimesLoop, rotateSound,
           chimesLoopDelay, UseVfx);
}

} // namespace QuonMinigames
