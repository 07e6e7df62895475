#pragma once

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/sound/Sounds.h"

namespace Engine {

/// The ear of the player: sounds with a place are heard from where its object is.
class SoundListener : public Component {
protected:
    void LateUpdate() override { App().sounds.SetListener(Object().Position()); }
};

} // namespace Engine
