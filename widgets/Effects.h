#pragma once

#include "engine/scene/Component.h"
#include "sdk/sound/SoundManager.h"

#include <string>
#include <vector>

namespace Dodi {

/// Shows an effect over an object: a copy of the template, which goes by itself. Null where there is none.
Engine::SceneObject* PlayEffect(const std::string& effect, Engine::SceneObject& where);

/// The same at the place of something that goes before the effect has ended: it belongs to what stays, and lies over
/// it.
Engine::SceneObject* PlayEffectAt(const std::string& effect, Engine::SceneObject& over,
                                  const Engine::SceneObject& place);

/// A sound of the game by its name. An empty name is silence.
Modules::Sound::SoundHandle PlaySound(const std::string& name);

/// Belongs to an effect that is heard when it appears.
class EffectSound final : public Engine::Component {
public:
    std::string sound;
    /// One of these instead, but not that of the last effect again.
    std::vector<std::string> sounds;
    void Describe(Base::Fields& f) override { FIELDS(f, sound, sounds); }

protected:
    void Enabled() override;
};

/// Something has arrived there: the place is glad of it, and it is heard and felt.
void ShowArrival(Engine::SceneObject& where, const std::string& sound = "HudStarEarn");

} // namespace Dodi
