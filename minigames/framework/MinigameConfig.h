#pragma once

#include "base/OrderedMap.h"
#include "engine/content/AssetLoad.h"
#include "engine/drawing/Shadows.h"
#include "minigames/framework/IngameTargets.h"
#include "minigames/framework/MinigameTutorial.h"
#include "minigames/framework/Rotor.h"
#include "minigames/framework/rendering/FinalRenderer.h"
#include "minigames/framework/ui/MainPanel.h"
#include "sdk/sound/SoundConfig.h"

namespace Engine {
class Texture;
}

namespace QuonMinigames {

class IMinigameRestorableData;

/// Settings of the engine for a minigame: time, touches, shadows, antialiasing and frame rate.
struct MinigameSystemSettings {
    float FixedDeltaTime = 0.02f, TimeScale = 1;
    bool MultiTouch = false;
    int Antialiasing = 4; // samples per pixel
    float MaximumParticleDeltaTime = 0.03f;
    Engine::ShadowSettings shadows{.ShadowQuality = Engine::ShadowSettings::Quality::Soft};
    int VSync = 0; // above 0: the display sets the frame rate

    /// Reads the settings that the engine has now, so that they can be applied again later.
    static MinigameSystemSettings Current();
    void Apply() const;
    void Describe(Base::Fields& f) {
        shadows.Describe(f);
        FIELDS(f, FixedDeltaTime, TimeScale, MultiTouch, Antialiasing, MaximumParticleDeltaTime, VSync);
    }
};

/// Config of a variant of a minigame: which object is made, and with what.
class MinigameEnvironment : public Engine::Config {
public:
    std::vector<IngameTarget> targets;
    /// Template of the effect around the finished object; empty = the usual sparkles.
    std::string customVFX;
    /// How the pictures of the finished object are taken; empty = as usual in this minigame.
    std::optional<QuonMinigames::FinalRenderer> finalRenderer;

    /// Returns the targets with the values that count in this variant.
    virtual std::vector<IngameTarget> Targets() const { return targets; }
    /// Called when a player is about to enter: begins to make what takes a while, in other threads.
    virtual void MakeAhead() const {}
    /// Called after the player has left: frees the memory of what MakeAhead() has made.
    virtual void ReleasePrepared() const {}

    void Describe(Base::Fields& f) override { FIELDS(f, targets, customVFX, finalRenderer); }
};

/// Config of a craft minigame: its scene, its variants, and what they have in common.
class MinigameConfig : public Engine::Config {
public:
    /// Name of the minigame in its results and for analytics.
    std::string minigameID;
    std::string displayName;
    /// "Pottery" stands for the template "Scenes/Pottery", which contains a Minigame.
    std::string minigameScene;
    /// Variants, by the names that quests use for them.
    Base::OrderedMap<std::string, Engine::AssetLink<MinigameEnvironment>> environments;
    /// Hints that replace the usual ones, by the id of a variant or by a kind of object ("woodturning").
    std::map<std::string, std::vector<TutorialStage>> tutorials;
    bool targetsEnabled = true;
    MinigameSystemSettings systemSettings;
    /// Settings of sounds, by their names. Sounds without settings are played as they were recorded.
    std::shared_ptr<Modules::Sound::InterchangeableSoundConfigsHolder> uiSoundsList;
    /// Voices for the finished work, one of which is played.
    std::vector<std::string> voiceFinalRandomSoundsList;
    /// How the pictures of finished objects are taken, which the rooms show.
    QuonMinigames::FinalRenderer finalRenderer;
    /// The finale: a sound at its beginning, a loop that starts `chimesLoopDelay` seconds later, a sound for each touch
    /// of the finished object, and whether there are sparkles.
    std::string finalSound = "minigames/Final", chimesLoop = "minigames/painting/Chimes", rotateSound;
    float chimesLoopDelay = 2;
    bool UseVfx = true;

    /// Returns the hints from `tutorials` that have this name, or else `defaultStages`. Logs an error if there are
    /// neither.
    std::vector<TutorialStage> FindTutorial(const std::string& name,
                                            const std::vector<TutorialStage>& defaultStages) const;
    /// Returns the shader that applies the mask to pictures of finished objects. Empty = FinalRenderer does it.
    virtual std::string MaskShaderFor(const MinigameEnvironment& /*environment*/) const { return {}; }
    /// Builds the finished object again, as a new object of the active scene. Returns null if that is impossible.
    virtual Engine::SceneObject* RestoreResultObject(const MinigameEnvironment& environment,
                                                     const IMinigameRestorableData& data) const = 0;
    void Describe(Base::Fields& f) override;
};

/// Changes that the server makes for an experiment: which buttons a step shows at its beginning.
struct AbMinigameConfig {
    struct StateConfig {
        std::string StateId;
        MainPanel::Preset OnEnterUiPreset = MainPanel::Preset::None;
        void Describe(Base::Fields& f) { FIELDS(f, StateId, OnEnterUiPreset); }
    };
    struct MinigameUiEnvironment {
        std::vector<StateConfig> StateConfigs;
        void Describe(Base::Fields& f) { FIELDS(f, StateConfigs); }
    };
    std::string MinigameId;
    MinigameUiEnvironment UiEnvironment;

    void Describe(Base::Fields& f) { FIELDS(f, MinigameId, UiEnvironment); }
};
struct AbMinigamesConfig {
    std::vector<AbMinigameConfig> Configs;
    void Describe(Base::Fields& f) { FIELDS(f, Configs); }
};

} // namespace QuonMinigames
