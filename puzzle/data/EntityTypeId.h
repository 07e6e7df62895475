#pragma once

#include "serializer/Serializer.h"

#include <cstdint>
#include <functional>
#include <string>

namespace Puzzle {

/// Kinds of entities on a board. The numbers are stored.
enum class EntityType : std::uint8_t {
    BoardComponent = 0,
    CellComponent = 1,
    CellObjectComponent = 2,
    BorderObjectComponent = 3,
    CellObject = 4,
    BorderObject = 5,
    BorderComponent = 6,
};

/// Identifies a kind of entity by its type and the name of the feature that creates it.
struct EntityTypeId {
    EntityType Type = EntityType::BoardComponent;
    std::string Id;

    /// "CellObject:Chip"
    std::string ToString() const;

    friend bool operator==(const EntityTypeId&, const EntityTypeId&) = default;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) { s.AddAny(Type, Id); }
};

} // namespace Puzzle

template <>
struct std::hash<Puzzle::EntityTypeId> {
    std::size_t operator()(const Puzzle::EntityTypeId& id) const {
        return std::hash<std::string>()(id.Id) ^ static_cast<std::size_t>(id.Type);
    }
};
