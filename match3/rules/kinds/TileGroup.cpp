/*
 * Manages the cells of one group through a list per priority, a list of all cells, and a list of
 * blocked cells that must not be handed out again. A caller asks GetMinPriority() which priority
 * is next, then GetFirstPositionByPriority() picks a cell of it and blocks it. The lists refer to
 * cells by position only, so an edit to a position has to reach each list that holds it.
 */
#include "match3/rules/kinds/TileGroup.h"

#include "base/Find.h"
#include "puzzle/diagnostics/Debug.h"

#include <algorithm>

namespace Puzzle::Match3 {

bool TileGroup::IsBlocked(CellPosition position) const { return Base::Contains(blocked, position); }

std::optional<std::int32_t> TileGroup::GetPriority(CellPosition position) const {
    for (auto& [priority, cells] : byPriority)
        if (Base::Contains(cells, position)) return priority;
    return std::nullopt;
}

std::optional<std::int32_t> TileGroup::GetMinPriority() const {
    std::optional<std::int32_t> lowest;
    // Entries stand in the order in which they were added, not sorted by number, so the loop can't
    // stop early. With 5:{a}, 2:{b}, 3:{c} and b blocked, `lowest` goes from 5 to 3. Entries
    // without cells never count.
    for (auto& [priority, cells] : byPriority)
        if ((!lowest || priority < *lowest) &&
            std::ranges::any_of(cells, [this](CellPosition cell) { return !IsBlocked(cell); }))
            lowest = priority;
    return lowest;
}

CellPosition TileGroup::GetFirstPositionByPriority(std::int32_t priority) {
    const auto entry = byPriority.find(priority);
    if (entry == byPriority.end()) {
        Debug::Error("Try get cell position using not existing priority in tile group");
        return {};
    }
    const auto next = std::ranges::find_if(entry->second, [this](CellPosition cell) { return !IsBlocked(cell); });
    if (next == entry->second.end()) {
        Debug::Error("Try get cell position from blocked list positions");
        return {};
    }
    // Blocking the cell at once makes the next call move on to another one.
    return blocked.emplace_back(*next);
}

void TileGroup::Add(std::int32_t priority, const Positions& newPositions) {
    Positions& cells = byPriority[priority];
    for (const CellPosition position : newPositions) {
        cells.push_back(position);
        // Merge() has already copied the positions when it calls Add(), so this check keeps them
        // from being listed twice.
        if (!Base::Contains(positions, position)) positions.push_back(position);
    }
}

void TileGroup::ChangePriority(std::int32_t priority, CellPosition position) {
    const auto old = GetPriority(position);
    if (!old) return;
    // An emptied list stays in the map, and so DefaultPriority() can still return its priority.
    std::erase(byPriority[*old], position);
    byPriority[priority].push_back(position);
}

void TileGroup::SetPriorityToAllCells(std::int32_t priority) {
    byPriority = {};
    byPriority[priority] = positions;
}

void TileGroup::Merge(const TileGroup& other) {
    positions.insert(positions.end(), other.positions.begin(), other.positions.end());
    for (auto& [priority, cells] : other.byPriority) Add(priority, cells);
}

void TileGroup::Remove(CellPosition position) {
    std::erase(positions, position);
    if (const auto priority = GetPriority(position)) std::erase(byPriority[*priority], position);
}

void TileGroup::MarkAsDestroyed(CellPosition position) {
    if (!IsBlocked(position)) blocked.push_back(position);
}

void TileGroup::Move(const std::function<CellPosition(CellPosition)>& transform) {
    const auto move = [&](Positions& cells) {
        for (CellPosition& cell : cells) cell = transform(cell);
    };
    for (auto& [priority, cells] : byPriority) move(cells);
    move(positions);
    move(blocked);
}

TileGroup TileGroup::Separate(const Positions& separated) {
    TileGroup newGroup;
    for (const CellPosition position : separated) {
        // The priority must be read before Remove() erases it. `separated` must not be this
        // group's own CellPositions(), because that list shrinks during the loop.
        if (const auto priority = GetPriority(position)) newGroup.Add(*priority, {position});
        Remove(position);
    }
    return newGroup;
}

void TileGroup::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    auto count = static_cast<std::int32_t>(byPriority.size());
    s.Add(count);
    if (s.IsWriter()) {
        for (auto& [priority, cells] : byPriority) {
            std::int32_t written = priority;
            s.AddAny(written, cells);
        }
        return;
    }
    // Add() rebuilds `positions` entry by entry, so their order can change: a and c with priority
    // 1 and b with priority 2, added as a, b, c, come back as a, c, b.
    for (int i = 0; i < count; ++i) {
        std::int32_t priority = 0;
        Positions cells;
        s.AddAny(priority, cells);
        Add(priority, cells);
    }
}

} // namespace Puzzle::Match3
