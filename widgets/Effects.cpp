/*
 * Gives feedback through short-lived copies of effect templates, sounds and vibrations.
 * PlayEffect() makes the copy and schedules its end, and the other functions that show effects
 * build on it. Sounds go through PlaySound(), which returns an empty handle if there is no sound
 * manager.
 */
#include "widgets/Effects.h"

#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/sound/Haptics.h"
#include "engine/ui/LayoutPart.h"

namespace Dodi {

Engine::SceneObject* PlayEffect(const std::string& effect, Engine::SceneObject& parent) {
    constexpr float lifetime = 5; // seconds
    const auto effectTemplate = Engine::App().content.Load<Engine::SceneObject>(effect);
    if (!effectTemplate) return nullptr;
    auto& copy = Engine::Copy(*effectTemplate, &parent);
    if (copy.Rectangle()) copy.GetOrAdd<Engine::LayoutElement>().SetIgnored(true); // must not shift others in a row
    copy.DestroyAfter(lifetime);
    return &copy;
}

Engine::SceneObject* PlayEffectAt(const std::string& effect, Engine::SceneObject& parent,
                                  const Engine::SceneObject& target) {
    auto* const copy = PlayEffect(effect, parent);
    if (copy) copy->SetPosition(target.Position());
    return copy;
}

Modules::Sound::SoundHandle PlaySound(const std::string& name) {
    auto* const sounds = Modules::Sound::SoundManager::Current();
    return sounds && !name.empty() ? sounds->Play(name) : Modules::Sound::SoundHandle();
}

void EffectSound::Enabled() {
    struct LastSound {
        std::string sound;
    };
    // Kept in the application, because each copy of an effect is a new object that cannot know
    // what an earlier copy has played.
    std::string& lastSound = Engine::App().The<LastSound>().sound;
    auto candidates = sounds;
    // With a, b and c in the list and b played last, the choice is between a and c. A single sound
    // is not removed, so it can repeat.
    if (candidates.size() > 1) std::erase(candidates, lastSound);
    lastSound = candidates.empty() ? sound : Engine::App().random.Pick(candidates);
    PlaySound(lastSound);
}

void ShowArrival(Engine::SceneObject& target, const std::string& sound) {
    Engine::Pulse(target);
    PlayEffect("ui/Sparks", target);
    PlaySound(sound);
    Engine::App().haptics.Play(Engine::Haptic::Medium);
}

} // namespace Dodi
