/*
 * Collects the bright vertices of a mesh and drops near duplicates.
 */
#include "spare/minigames/pottery/ChiselShape.h"

#include <algorithm>

namespace QuonMinigames::Potter {

std::vector<Base::Vector3> ChiselShape::CalculateShape(const Engine::Mesh& mesh) {
    constexpr float minWhite = 0.6f, maxGap = 0.01f;
    std::vector<Base::Vector3> edge;
    for (const Engine::Mesh::Vertex& corner : mesh.Vertices()) {
        // The darkest channel decides, so the colour (1, 1, 0.5) is skipped.
        if (std::min({corner.color.r, corner.color.g, corner.color.b}) <= minWhite) continue;
        const auto isClose = [&corner](Base::Vector3 vertex) { return (vertex - corner.position).Length() <= maxGap; };
        // The comparison is with vertices already kept, so the first within 0.01 wins.
        if (std::ranges::none_of(edge, isClose)) edge.push_back(corner.position);
    }
    return edge;
}

} // namespace QuonMinigames::Potter
