#pragma once

#include "engine/motion/Clip.h"
#include "engine/particles/ParticleEffect.h"
#include "minigames/framework/GameplayState.h"

namespace QuonMinigames {

/// Plays a craft that is done in steps, with the sounds of the place where that happens.
class CraftController : public MinigameController {
public:
    Engine::Ref<Engine::ParticleEffect> sparkles;

    GameplayStateBase* CurrentState() const { return flow ? flow->CurrentState() : nullptr; }
    /// Heard in a loop, in place of the last one. Empty: silence.
    void PlayAmbient(std::string_view sound);
    /// After a while, until `step` or the run ends.
    void RingChimes(Engine::Component& step);

    void OnClosing() override;
    void OnBeforeClose() override;
    void OnMainPanelEvent(const MainPanelEvent& event) override;

protected:
    /// From now on there can be steps.
    void Begin(std::string_view music);
    /// Another step is on its way, or the player is: there is no way to a step now.
    bool IsSwitching() const { return flow->IsSwitching() || GetMinigame().IsGoingToClose(); }
    void LoadState(std::function<GameplayStateBase&()> make, GameplayStateSettings settings);
    /// One has begun after this one, which may be empty. Analytics learn of it.
    virtual void OnStepEntered(const std::string& from);

private:
    std::unique_ptr<GameFlow> flow;
    Modules::Sound::SoundHandle music, ambient, chimes;
    std::string ambientName;
};

/// Moves the object, whether or not it has moved before.
void PlayClip(Engine::SceneObject& object, const std::string& name, std::shared_ptr<const Engine::Clip> clip);
/// Puts it back to where its last clip began.
void TakeClipBack(Engine::SceneObject& object);

/// The end of every craft: the finished thing moves, sparkles and is praised, and chimes ring for as long as the player
/// looks at it.
class Finale final : public Engine::Component {
public:
    struct Show {
        /// How this object moves; none: it stands still.
        std::shared_ptr<const Engine::Clip> clip;
        Engine::SceneObject* object = nullptr;
        /// The sparkles come when it has moved, instead of meanwhile.
        bool sparklesAtEnd = false;
        /// Its sounds and the looks of its parts came before.
        bool hasBegun = false;
        /// What was heard around it goes on, too.
        bool keepsAmbient = false;
        /// It is looked at for at least so long.
        float seconds = 0;
        /// And for at least so long when the praise is over.
        float afterPraise = 0;
        /// Until then there is no praise, and no end; none: it comes at once.
        std::function<bool()> isCompletionAvailable = {};
    };
    /// `onSeen` comes after all of it.
    void Begin(CraftController& craft, const Show& show, std::function<void()> onSeen);
    /// Success is heard at once, and chimes for as long as `step` lasts.
    static void Sound(CraftController& craft, Engine::Component& step, bool keepsAmbient = false);

protected:
    void Destroyed() override;

private:
    void Sparkle(CraftController& craft);

    Engine::Ref<Minigame> minigame;
    Engine::Ref<Engine::SceneObject> ownEffect;
    bool isPraised = false;
};

} // namespace QuonMinigames
