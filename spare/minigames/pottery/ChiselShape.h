#pragma once

#include "engine/drawing/Mesh.h"

namespace QuonMinigames::Potter {

/// For designers who model a chisel: finds its cutting edge, from which the `edge` of a `HandTool` is drawn.
class ChiselShape {
public:
    /// The corners that are painted white, in their order; of those that lie together only the first one.
    static std::vector<Base::Vector3> CalculateShape(const Engine::Mesh& mesh);
};

} // namespace QuonMinigames::Potter
