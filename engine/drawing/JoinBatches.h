#pragma once

#include "engine/drawing/Painter.h"

namespace Engine {

struct JoinedBatches {
    std::vector<std::uint32_t> indices;
    std::vector<Painter::Batch> batches;
};
/// Joins the batches of a painter that have the same texture and material, so that fewer calls draw them. The order
/// changes only where things do not overlap.
JoinedBatches JoinBatches(const Painter& painter);

} // namespace Engine
