#pragma once

#include "puzzle/data/EntityTypeId.h"

#include <vector>

namespace Puzzle::Match3 {

/// The pieces that matches of more than three chips make.
inline const std::vector<EntityTypeId>& BonusPieces() {
    static const std::vector<EntityTypeId> kinds = {{EntityType::CellObject, "ColorlessRocket"},
                                                    {EntityType::CellObject, "ColorlessBomb"},
                                                    {EntityType::CellObject, "ColorlessSeeker"},
                                                    {EntityType::CellObject, "ColorLightning"}};
    return kinds;
}

} // namespace Puzzle::Match3
