#include "widgets/Effects.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/sound/Haptics.h"

namespace Dodi {

void PlayEffect(const std::string& effect, Engine::SceneObject& where) {
    constexpr float longest = 5; // seconds
    if (const auto original = Engine::App().content.Load<Engine::SceneObject>(effect))
        Engine::Copy(*original, &where).DestroyAfter(longest);
}

Modules::Sound::SoundHandle PlaySound(const std::string& name) {
    auto* const sounds = Modules::Sound::SoundManager::Current();
    return sounds && !name.empty() ? sounds->Play(name) : Modules::Sound::SoundHandle();
}

void ShowArrival(Engine::SceneObject& where, const std::string& sound) {
    Engine::Pulse(where);
    PlayEffect("ui/Sparks", where);
    PlaySound(sound);
    Engine::App().haptics.Play(Engine::Haptic::Medium);
}

} // namespace Dodi
