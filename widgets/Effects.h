#pragma once

#include "engine/scene/Component.h"
#include "sdk/sound/SoundManager.h"

#include <string>
#include <vector>

namespace Dodi {

/// Shows a copy of the template `effect` as a child of `parent`, and destroys it after some seconds. Returns null if
/// there is no such template.
Engine::SceneObject* PlayEffect(const std::string& effect, Engine::SceneObject& parent);

/// Shows an effect at the position of `target`, as a child of `parent`. For effects that must outlive `target`.
Engine::SceneObject* PlayEffectAt(const std::string& effect, Engine::SceneObject& parent,
                                  const Engine::SceneObject& target);

/// Plays a sound by its name in the sound lists. An empty name plays nothing.
Modules::Sound::SoundHandle PlaySound(const std::string& name);

/// Plays a sound whenever its object is enabled. For templates of effects.
class EffectSound final : public Engine::Component {
public:
    std::string sound;
    /// If not empty, one of these is played at random instead of `sound`, but not the latest one again if there are
    /// others.
    std::vector<std::string> sounds;
    void Describe(Base::Fields& f) override { FIELDS(f, sound, sounds); }

protected:
    void Enabled() override;
};

/// Feedback when something has arrived at an object: a pulse with sparks, a sound and a vibration.
void ShowArrival(Engine::SceneObject& target, const std::string& sound = "HudStarEarn");

} // namespace Dodi
