#pragma once

#include "base/Function.h"
#include "base/OrderedMap.h"
#include "puzzle/geometry/CellPosition.h"
#include "serializer/Serializer.h"

#include <cstdint>
#include <vector>

namespace Puzzle::Match3 {

/// Group of targets of the shooting range. Targets with the lowest priority number are hit first. Each is reserved for
/// one dart only.
class TileGroup : public OrderedSerializer::DataClass<TileGroup, OrderedSerializer::IDataStruct> {
public:
    static constexpr std::string_view Guid = "203bcb1e-837f-4988-9ba5-502341fbc8e9";
    using Positions = std::vector<CellPosition>;

    TileGroup() = default;
    TileGroup(std::int32_t priority, Positions positions) { Add(priority, std::move(positions)); }

    /// Targets that are still standing, in the order in which they were added.
    const Positions& CellPositions() const { return positions; }
    /// Targets that are reserved for a dart or have been knocked down.
    const Positions& BlockedCellPositions() const { return blocked; }
    bool IsEmpty() const { return positions.empty(); }
    bool Contains(CellPosition position) const { return GetPriority(position).has_value(); }

    /// Priority of the targets that were added first, even if none of them is left; 0 if there were none.
    std::int32_t DefaultPriority() const { return byPriority.empty() ? 0 : byPriority.begin()->first; }
    std::optional<std::int32_t> GetPriority(CellPosition position) const;

    /// Returns the lowest priority among the targets that are not reserved yet.
    std::optional<std::int32_t> GetMinPriority() const;
    bool HasAvailablePositions() const { return GetMinPriority().has_value(); }

    /// Reserves the next target of a priority and returns its cell. Without any, logs an error and returns (0, 0).
    CellPosition GetFirstPositionByPriority(std::int32_t priority);

    void Add(std::int32_t priority, const Positions& newPositions);
    void ChangePriority(std::int32_t priority, CellPosition position);
    void SetPriorityToAllCells(std::int32_t priority);
    void Merge(const TileGroup& other);
    void Remove(CellPosition position);
    void MarkAsDestroyed(CellPosition position);
    /// Replaces each position by `transform(position)`, after the editor has moved the content of the board.
    void Move(const std::function<CellPosition(CellPosition)>& transform);
    /// Moves some targets into a new group and returns it. They keep their priorities.
    TileGroup Separate(const Positions& separated);

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

private:
    bool IsBlocked(CellPosition position) const;

    Base::OrderedMap<std::int32_t, Positions> byPriority;
    Positions positions, blocked;
};

} // namespace Puzzle::Match3
