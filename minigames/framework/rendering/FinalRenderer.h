#pragma once

#include "minigames/framework/rendering/FinalRenderedResult.h"

#include <vector>

namespace Engine {
class SceneObject;
}

namespace QuonMinigames {

/// Takes the pictures of a finished object that the game shows in its rooms.
class FinalRenderer {
public:
    /// In pixels.
    int resultImageSize = 1024;
    /// The shadow is that many times smaller, and blurred over so many of its pixels.
    int shadowSteps = 4, blur = 5;
    float shadowStrength = 0.45f;
    /// From how far above it is looked at, in degrees.
    float pitch = 12;
    /// Hangs on a wall and throws its shadow there; otherwise it stands on something.
    bool onWall = false;

    /// Moves the object. For each view the variants of it; nothing at all where nothing can be drawn.
    std::vector<std::vector<FinalRenderedResult>> RenderResult(Engine::SceneObject& object) const;
};

} // namespace QuonMinigames
