#pragma once

#include "app/features/Hooks.h"
#include "match3/session/Match3Events.h"

#include <map>
#include <optional>
#include <utility>

namespace Dodi {

/// What a level brings to events. Each of them takes what is new to it: a win is paid before it is celebrated, and that
/// brings more.
class LevelGain {
public:
    void Add(int count) { all += count; }
    int All() const { return all; }
    int TakeNew(const void* event) { return all - std::exchange(taken[event], all); }
    void Begin() { *this = {}; }

private:
    int all = 0;
    std::map<const void*, int> taken;
};

/// What the player collects in a level for events, as it tells of it.
class LevelGains {
public:
    /// Of the running level, or the last one that was won: points for duels, tickets, and the pieces that events
    /// collect.
    LevelGain PvpDuelScore, TicketsScore, EventObjects;

    /// The chips and seekers that were destroyed in the running level, by kind. None: there was no such one.
    std::optional<int> TryGetCurrentGameCellInfo(Match3CellObject kind) const;
    void AddCurrentGameCellInfo(Match3CellObject kind, int count) { destroyed[kind] += count; }
    /// With what events have collected.
    void ClearCurrentGameStatistic();
    /// Such a piece, as levels know it.
    static std::shared_ptr<Puzzle::ICellObjectData> GetCellObjectData(Match3CellObject kind);

protected:
    void Collect(const Puzzle::Match3::IMatch3Event& event);
    /// For duels and tickets.
    void ForgetPoints();

private:
    std::map<Match3CellObject, int> destroyed;
};

} // namespace Dodi
