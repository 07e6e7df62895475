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

/// How time, touches, shadows and the edges of bodies are while a minigame runs.
struct MinigameSystemSettings {
    float FixedDeltaTime = 0.02f, TimeScale = 1;
    bool MultiTouch = false;
    int Antialiasing = 4; // samples a pixel
    float MaximumParticleDeltaTime = 0.03f;
    Engine::ShadowSettings shadows{.ShadowQuality = Engine::ShadowSettings::Quality::Soft};
    int VSync = 0; // above 0 the display sets the pace

    static MinigameSystemSettings Current();
    void Apply() const;
    void Describe(Base::Fields& f) {
        shadows.Describe(f);
        FIELDS(f, FixedDeltaTime, TimeScale, MultiTouch, Antialiasing, MaximumParticleDeltaTime, VSync);
    }
};

/// One variant of a minigame: what is made there, and with what.
class MinigameEnvironment : public Engine::Config {
public:
    std::vector<IngameTarget> targets;
    /// The template of an effect for its finished thing, in place of the usual sparkles.
    std::string customVFX;
    /// How its finished thing is taken for the rooms, if not as usual in its craft.
    std::optional<QuonMinigames::FinalRenderer> finalRenderer;

    /// As they count for whoever plays here.
    virtual std::vector<IngameTarget> Targets() const { return targets; }
    /// Somebody comes to play: what takes a while to make is begun.
    virtual void MakeAhead() const {}
    /// He has gone, and it need not take memory until he comes again.
    virtual void ForgetMade() const {}

    void Describe(Base::Fields& f) override { FIELDS(f, targets, customVFX, finalRenderer); }
};

/// A craft minigame: where it takes place, and its variants.
class MinigameConfig : public Engine::Config {
public:
    /// How analysts know it.
    std::string minigameID;
    std::string displayName;
    /// "Pottery" is the template "Scenes/Pottery", with a Minigame in it.
    std::string minigameScene;
    /// Configs, by the names under which quests ask for them.
    Base::OrderedMap<std::string, Engine::AssetLink<MinigameEnvironment>> environments;
    /// Hints by the id of an environment, or by what is made there ("woodturning"), where they aren't the usual ones.
    /// Repairs have none.
    std::map<std::string, std::vector<TutorialStage>> tutorials;
    bool targetsEnabled = true;
    MinigameSystemSettings systemSettings;
    /// How its sounds are played, by their names; the others are heard as they were recorded.
    std::shared_ptr<Modules::Sound::InterchangeableSoundConfigsHolder> uiSoundsList;
    /// Somebody says one of them when the work is finished.
    std::vector<std::string> voiceFinalRandomSoundsList;
    /// How finished things are taken for the rooms.
    QuonMinigames::FinalRenderer finalRenderer;
    /// How the finished work is celebrated: what is heard at once, and in a loop so many seconds later; what each touch
    /// of it sounds like; whether it sparkles.
    std::string finalSound = "minigames/Final", chimesLoop = "minigames/painting/Chimes", rotateSound;
    float chimesLoopDelay = 2;
    bool UseVfx = true;

    /// The hints under this name, else the usual ones. Who is to be taught and has none finds it in the log.
    std::vector<TutorialStage> FindTutorial(const std::string& name, const std::vector<TutorialStage>& usual) const;
    /// What cuts its finished things out by a mask; empty: as usual.
    virtual std::string MaskShaderFor(const MinigameEnvironment& /*environment*/) const { return {}; }
    /// Builds the finished object anew, as a new object of the active scene; none when that cannot be done.
    virtual Engine::SceneObject* RestoreResultObject(const MinigameEnvironment& environment,
                                                     const IMinigameRestorableData& data) const = 0;
    void Describe(Base::Fields& f) override;
};

/// What the server changes for an experiment: with which buttons the shaping of a piece begins.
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
