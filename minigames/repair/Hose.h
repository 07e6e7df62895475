#pragma once

#include "base/Function.h"
#include "engine/drawing/Mesh.h"

namespace Minigames::Screws {

/// A knot of a hose: its middle, and how far it reaches to one side and upwards there.
struct HoseRing {
    Base::Vector3 middle, side, up;
};

/// Makes a mesh a hose through so many knots, or moves the one that it is.
void FillHose(Engine::Mesh& mesh, int rings, int around, Base::Color color, const std::function<HoseRing(int)>& ring);

/// A smooth line through all points, at a share of the way from the first to the last.
Base::Vector3 PointOnLine(const std::vector<Base::Vector3>& points, float share);

} // namespace Minigames::Screws
