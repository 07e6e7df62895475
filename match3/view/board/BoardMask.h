#pragma once

#include "engine/scene/Component.h"
#include "puzzle/geometry/CellPosition.h"

#include <vector>

namespace Puzzle::Match3 {

/// Covers some squares in the view of the board: pieces do not show there.
class BoardSpriteMask final : public Engine::Component {
public:
    void Cover(const std::vector<CellPosition>& cells);
};

} // namespace Puzzle::Match3
