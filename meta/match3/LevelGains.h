#pragma once

#include "app/features/Hooks.h"
#include "match3/session/Match3Events.h"

#include <map>
#include <optional>
#include <utility>

namespace Dodi {

/// Counts something that a level brings to the game's events, such as tickets. An event may ask twice, after the
/// victory and after the celebration, which may add more: TakeNew() returns only what the same event has not taken yet.
class LevelGain {
public:
    void Add(int count) { total += count; }
    int Total() const { return total; }
    int TakeNew(const void* event) { return total - std::exchange(taken[event], total); }
    void Reset() { *this = {}; }

private:
    int total = 0;
    std::map<const void*, int> taken;
};

/// Counts what the player collects in a level, from the messages (IMatch3Event) that the level sends.
class LevelGains {
public:
    /// Totals of the running level, or of the last one that was won: points for duels, tickets, and pieces that events
    /// collect.
    LevelGain PvpDuelScore, TicketsScore, EventObjects;

    /// Returns how many pieces of a kind were destroyed in the running level; nullopt if there was none.
    std::optional<int> TryGetCurrentGameCellInfo(Match3CellObject kind) const;
    void AddCurrentGameCellInfo(Match3CellObject kind, int count) { destroyed[kind] += count; }
    /// Resets the destroyed pieces and EventObjects.
    void ClearCurrentGameStatistic();
    /// Returns the level's own description of a piece.
    static std::shared_ptr<Puzzle::ICellObjectData> GetCellObjectData(Match3CellObject kind);

protected:
    void Collect(const Puzzle::Match3::IMatch3Event& event);
    /// Resets the points for duels and the tickets.
    void ForgetPoints();

private:
    std::map<Match3CellObject, int> destroyed;
};

} // namespace Dodi
