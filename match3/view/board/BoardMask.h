#pragma once

#include "engine/scene/Component.h"
#include "puzzle/geometry/CellPosition.h"

#include <vector>

namespace Puzzle::Match3 {

/// Mask over some cells of the board. Sprites with SpriteMasks::ShowOutside are invisible there, such as pieces that
/// come out of an emitter.
class BoardSpriteMask final : public Engine::Component {
public:
    void Cover(const std::vector<CellPosition>& cells);
};

} // namespace Puzzle::Match3
