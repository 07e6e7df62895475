#pragma once

#include "engine/drawing/Mesh.h"

namespace QuonMinigames::Potter {

/// Finds the cutting edge in the model of a chisel, for designers who set the `edge` of a `HandTool`.
class ChiselShape {
public:
    /// Returns the vertices that are painted white, in the order of the mesh. Of several at the same place, only the
    /// first is returned.
    static std::vector<Base::Vector3> CalculateShape(const Engine::Mesh& mesh);
};

} // namespace QuonMinigames::Potter
