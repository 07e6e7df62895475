#include "widgets/Effects.h"

#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/sound/Haptics.h"
#include "engine/ui/LayoutPart.h"

namespace Dodi {

Engine::SceneObject* PlayEffect(const std::string& effect, Engine::SceneObject& where) {
    constexpr float longest = 5; // seconds
    const auto original = Engine::App().content.Load<Engine::SceneObject>(effect);
    if (!original) return nullptr;
    auto& copy = Engine::Copy(*original, &where);
    if (copy.Rectangle()) copy.GetOrAdd<Engine::LayoutElement>().SetIgnored(true); // must not shift others in a row
    copy.DestroyAfter(longest);
    return &copy;
}

Engine::SceneObject* PlayEffectAt(const std::string& effect, Engine::SceneObject& over,
                                  const Engine::SceneObject& place) {
    auto* const played = PlayEffect(effect, over);
    if (played) played->SetPosition(place.Position());
    return played;
}

Modules::Sound::SoundHandle PlaySound(const std::string& name) {
    auto* const sounds = Modules::Sound::SoundManager::Current();
    return sounds && !name.empty() ? sounds->Play(name) : Modules::Sound::SoundHandle();
}

void EffectSound::Enabled() {
    struct Last {
        std::string sound;
    };
    std::string& last = Engine::App().The<Last>().sound;
    auto others = sounds;
    if (others.size() > 1) std::erase(others, last);
    last = others.empty() ? sound : Engine::App().random.Pick(others);
    PlaySound(last);
}

void ShowArrival(Engine::SceneObject& where, const std::string& sound) {
    Engine::Pulse(where);
    PlayEffect("ui/Sparks", where);
    PlaySound(sound);
    Engine::App().haptics.Play(Engine::Haptic::Medium);
}

} // namespace Dodi
