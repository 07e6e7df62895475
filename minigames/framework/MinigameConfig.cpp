/*
 * Copies the engine's settings into MinigameSystemSettings and back, so that a minigame can change
 * them and they can be restored afterwards. Also chooses between the configured hints of a
 * minigame and its usual ones.
 */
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
    return {.FixedDeltaTime = app.clock.FixedDelta(),
            .TimeScale = app.clock.Scale(),
            .MultiTouch = app.input.multiTouch,
            .Antialiasing = app.drawing.antialiasing,
            .MaximumParticleDeltaTime = app.drawing.particleStep,
            .shadows = app.drawing.shadows,
            .VSync = app.screen.frameRate > 0 ? 0 : 1};
}

void MinigameSystemSettings::Apply() const {
    auto& app = Engine::App();
    app.clock.SetFixedDelta(FixedDeltaTime);
    app.clock.SetScale(TimeScale);
    app.input.multiTouch = MultiTouch;
    app.drawing.antialiasing = Antialiasing;
    app.drawing.particleStep = MaximumParticleDeltaTime;
    app.drawing.shadows = shadows;
    // Only used when switching from VSync to a fixed rate: VSync 0 turns a rate of 0 into 60 but
    // leaves 30 alone, and VSync 1 turns 60 into 0.
    constexpr int defaultFrameRate = 60;
    // Without VSync, a frame rate that is set already stays.
    if ((VSync > 0) != (app.screen.frameRate <= 0)) app.screen.frameRate = VSync > 0 ? 0 : defaultFrameRate;
}

std::vector<TutorialStage> MinigameConfig::FindTutorial(const std::string& name,
                                                        const std::vector<TutorialStage>& defaultStages) const {
    const auto replacement = tutorials.find(name);
    // An empty list is a valid replacement: it switches the hints off, as MinigameTutorial is
    // inactive without stages.
    if (replacement != tutorials.end()) return replacement->second; // may be empty
    if (defaultStages.empty()) Engine::Log::Error("Tutorial not found!");
    return defaultStages;
}

void MinigameConfig::Describe(Base::Fields& f) {
    FIELDS(f, minigameID, displayName, minigameScene, environments, tutorials, targetsEnabled, systemSettings,
           uiSoundsList, voiceFinalRandomSoundsList, finalRenderer, finalSound, chimesLoop, rotateSound,
           chimesLoopDelay, UseVfx);
}

} // namespace QuonMinigames
