#pragma once

#include "base/Gradient.h"
#include "engine/drawing/Mesh.h"

#include <span>

namespace QuonMinigames::PaintingMinigames {

/// What stands and hangs about in the studio, built of its outline.
namespace Bodies {

/// Turned on a lathe: the outline from below to above, as radius and height. A point that is given twice is an edge.
void Lathe(Engine::Mesh& mesh, std::span<const Base::Vector2> outline, Base::Color color, int columns = 32);

/// Bent along points, and round at both ends. Its colours run from the first point to the last; its picture goes around
/// once, and on along its length so that it keeps its proportions.
void Tube(Engine::Mesh& mesh, std::span<const Base::Vector3> points, float radius, const Base::Gradient& colors,
          int columns = 8);

/// A flat box on the ground, whose sides show the edge of the picture on its top. The picture runs against x and z.
void Slab(Engine::Mesh& mesh, Base::Vector3 size);

/// Four mitred mouldings around such a box.
void Frame(Engine::Mesh& mesh, Base::Vector2 inner, float width, float height);

} // namespace Bodies

} // namespace QuonMinigames::PaintingMinigames
