#pragma once

#include "base/Function.h"
#include "base/OrderedMap.h"
#include "puzzle/geometry/CellPosition.h"
#include "serializer/Serializer.h"

#include <cstdint>
#include <vector>

namespace Puzzle::Match3 {

/// The targets of a shooting range that belong together. Those with the lowest priority are hit first, and each is
/// handed out once.
class TileGroup : public OrderedSerializer::DataClass<TileGroup, OrderedSerializer::IDataStruct> {
public:
    static constexpr std::string_view Guid = "203bcb1e-837f-4988-9ba5-502341fbc8e9";
    using Positions = std::vector<CellPosition>;

    TileGroup() = default;
    TileGroup(std::int32_t priority, Positions positions) { Add(priority, std::move(positions)); }

    /// Those that are left, as they have joined.
    const Positions& CellPositions() const { return positions; }
    const Positions& BlockedCellPositions() const { return blocked; }
    bool IsEmpty() const { return positions.empty(); }
    bool Contains(CellPosition position) const { return GetPriority(position).has_value(); }

    /// That of the first ones, also when they have gone.
    std::int32_t DefaultPriority() const { return byPriority.empty() ? 0 : byPriority.begin()->first; }
    std::optional<std::int32_t> GetPriority(CellPosition position) const;

    /// The lowest of those that can still be handed out.
    std::optional<std::int32_t> GetMinPriority() const;
    bool HasAvailablePositions() const { return GetMinPriority().has_value(); }

    /// Hands out the next one of that priority. Without any it answers (0, 0), and logs an error.
    CellPosition GetFirstPositionByPriority(std::int32_t priority);

    void Add(std::int32_t priority, const Positions& newPositions);
    void ChangePriority(std::int32_t priority, CellPosition position);
    void SetPriorityToAllCells(std::int32_t priority);
    void Merge(const TileGroup& other);
    void Remove(CellPosition position);
    void MarkAsDestroyed(CellPosition position);
    /// They lie elsewhere now.
    void Move(const std::function<CellPosition(CellPosition)>& to);
    /// Makes a group of its own of some, which keep their priorities.
    TileGroup Separate(const Positions& parting);

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

private:
    bool IsBlocked(CellPosition position) const;

    Base::OrderedMap<std::int32_t, Positions> byPriority;
    Positions positions, blocked;
};

} // namespace Puzzle::Match3
