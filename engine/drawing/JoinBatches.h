#pragma once

#include "engine/drawing/Painter.h"

namespace Engine {

struct JoinedBatches {
    std::vector<std::uint32_t> indices;
    std::vector<Painter::Batch> batches;
};
/// Puts those of a painter together that look alike and have nothing between them that lies over the one or under the
/// other: what lies side by side may be drawn in any order.
JoinedBatches JoinBatches(const Painter& painter);

} // namespace Engine
