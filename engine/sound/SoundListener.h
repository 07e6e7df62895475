#pragma once

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/sound/Sounds.h"

namespace Engine {

/// Sounds with a place are heard from the position of this component's object.
class SoundListener : public Component {
protected:
    void LateUpdate() override { App().sounds.SetListener(Object().Position()); }
};

} // namespace Engine
