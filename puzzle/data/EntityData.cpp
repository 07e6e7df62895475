/*
 * Gives entity types a readable name and compares records.
 */
#include "puzzle/data/EntityData.h"

#include <array>

namespace Puzzle {

std::string EntityTypeId::ToString() const {
    // Indexed by the stored number of EntityType, so the order must match the enum.
    static constexpr std::array<std::string_view, 7> Names = {
        "BoardComponent", "CellComponent", "CellObjectComponent", "BorderObjectComponent",
        "CellObject",     "BorderObject",  "BorderComponent"};
    const auto index = static_cast<std::size_t>(Type);
    return std::string(index < Names.size() ? Names[index] : "<UNKNOWN>") + ":" + Id;
}

bool IEntityData::Equals(const IEntityData* other) const {
    if (this == other) return true;
    // The class is compared first, so EqualsByContent() may cast its argument to its own class.
    return other && &Class() == &other->Class() && EqualsByContent(*other);
}

} // namespace Puzzle
