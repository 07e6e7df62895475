#pragma once

#include "puzzle/data/EntityTypeId.h"

#include <vector>

namespace Puzzle::Match3 {

/// Returns the types of the special pieces that matches of more than three chips create.
inline const std::vector<EntityTypeId>& BonusPieces() {
    static const std::vector<EntityTypeId> kinds = {{EntityType::CellObject, "ColorlessRocket"},
                                                    {EntityType::CellObject, "ColorlessBomb"},
                                                    {EntityType::CellObject, "ColorlessSeeker"},
                                                    {EntityType::CellObject, "ColorLightning"}};
    return kinds;
}

} // namespace Puzzle::Match3
