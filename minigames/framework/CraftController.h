#pragma once

#include "engine/motion/Clip.h"
#include "engine/particles/ParticleEffect.h"
#include "minigames/framework/GameplayState.h"

namespace QuonMinigames {

/// Base of the controllers of crafts that are done in steps. Plays the music and the ambient sounds, too.
class CraftController : public MinigameController {
public:
    Engine::Ref<Engine::ParticleEffect> sparkles;

    GameplayStateBase* CurrentState() const { return flow ? flow->CurrentState() : nullptr; }
    /// Plays a sound in a loop, in place of the last one. An empty name means silence.
    void PlayAmbient(std::string_view sound);
    /// Starts the chimes after a delay, unless `step` has been destroyed by then. They end with the next step or the
    /// craft.
    void RingChimes(Engine::Component& step);

    void OnClosing() override;
    void OnBeforeClose() override;
    void OnMainPanelEvent(const MainPanelEvent& event) override;

protected:
    /// Must be called before the first step. Starts the music.
    void Begin(std::string_view music);
    /// True while another step is being loaded, or when the player is leaving the craft. No step can be loaded then.
    bool IsSwitching() const { return flow->IsSwitching() || GetMinigame().IsGoingToClose(); }
    /// Ends the current step, then enters the one that `make` creates.
    void LoadState(std::function<GameplayStateBase&()> make, GameplayStateSettings settings);
    /// Called when a step has begun, to report the change to analytics. `from` is the step before it, empty for the
    /// first.
    virtual void OnStepEntered(const std::string& from);

private:
    std::unique_ptr<GameFlow> flow;
    Modules::Sound::SoundHandle music, ambient, chimes;
    std::string ambientName;
};

/// Plays a clip on the object. Adds a ClipPlayer if the object has none.
void PlayClip(Engine::SceneObject& object, const std::string& name, std::shared_ptr<const Engine::Clip> clip);
/// Stops the object's clip and shows the object as it was at the beginning of that clip.
void RewindClip(Engine::SceneObject& object);

/// End of a craft: the finished object moves and sparkles, praise appears, and chimes ring while the player looks at
/// the object.
class Finale final : public Engine::Component {
public:
    struct Settings {
        /// Animation of `object`; null = it stands still.
        std::shared_ptr<const Engine::Clip> clip;
        Engine::SceneObject* object = nullptr;
        /// The sparkles appear after the animation, not at its beginning.
        bool sparklesAtEnd = false;
        /// The final sounds and the final look of the object (MultistateItemBase) are there already.
        bool hasBegun = false;
        /// The ambient sound goes on during the finale.
        bool keepsAmbient = false;
        /// Minimum duration of the finale in seconds.
        float seconds = 0;
        /// Minimum time in seconds from the praise to the end of the finale. If the panel waits for a tap, the time
        /// counts from that tap.
        float afterPraise = 0;
        /// While this returns false, praise and end have to wait, and the player can close the craft. Null = no
        /// waiting.
        std::function<bool()> isCompletionAvailable = {};
    };
    /// Calls `onSeen` at the end of the finale.
    void Begin(CraftController& craft, const Settings& settings, std::function<void()> onSeen);
    /// Plays the final sounds at once, and the chimes after a delay. See RingChimes() for `step`.
    static void PlaySounds(CraftController& craft, Engine::Component& step, bool keepsAmbient = false);

protected:
    void Destroyed() override;

private:
    void PlaySparkles(CraftController& craft);

    Engine::Ref<Minigame> minigame;
    Engine::Ref<Engine::SceneObject> customEffect;
    bool isPraised = false;
};

} // namespace QuonMinigames
