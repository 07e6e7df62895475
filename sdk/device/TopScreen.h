#pragma once

#include "engine/app/Application.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Build.h"
#include "engine/ui/Canvas.h"

#include <limits>

namespace Modules::General {

/// A screen above the whole game, whichever scenes come and go. Below 0 it is behind those with 0.
inline Engine::SceneObject& AddTopScreen(std::string name, int order = 0) {
    Engine::Canvas& canvas = Engine::AddCanvas(std::move(name), nullptr, {1125, 2436});
    canvas.SetOrder(std::numeric_limits<std::int16_t>::max() + order);
    Engine::App().scenes.MakeSurvive(canvas.Object());
    return canvas.Object();
}

} // namespace Modules::General
