#include "spare/minigames/pottery/ChiselShape.h"

#include <algorithm>

namespace QuonMinigames::Potter {

std::vector<Base::Vector3> ChiselShape::CalculateShape(const Engine::Mesh& mesh) {
    constexpr float white = 0.6f, together = 0.01f;
    std::vector<Base::Vector3> edge;
    for (const Engine::Mesh::Corner& corner : mesh.Corners()) {
        if (std::min({corner.color.r, corner.color.g, corner.color.b}) <= white) continue;
        const auto isBeside = [&corner](Base::Vector3 kept) { return (kept - corner.position).Length() <= together; };
        if (std::ranges::none_of(edge, isBeside)) edge.push_back(corner.position);
    }
    return edge;
}

} // namespace QuonMinigames::Potter
