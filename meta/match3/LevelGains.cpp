/*
 * Turns the messages of a level into counts for events. Collect() tells messages apart by their
 * dynamic type and adds to one of the totals or to the count of a destroyed piece. Totals and
 * pieces are cleared in two groups, so one can be kept when the other is dropped.
 */
#include "meta/match3/LevelGains.h"

#include "match3/rules/board/Chip.h"
#include "match3/rules/pieces/Seeker.h"

#include <vector>

namespace Dodi {

std::optional<int> LevelGains::TryGetCurrentGameCellInfo(Match3CellObject kind) const {
    const auto found = destroyed.find(kind);
    // Looking up with find() inserts nothing, so a kind that wasn't destroyed gives nullopt and
    // not 0.
    return found == destroyed.end() ? std::nullopt : std::optional(found->second);
}

void LevelGains::ClearCurrentGameStatistic() {
    destroyed.clear();
    // Reset() drops the total together with what events have taken. If 5 stayed noted as taken
    // while the total went back to 0, the next TakeNew() would return -5.
    EventObjects.Reset();
}

void LevelGains::ForgetPoints() {
    PvpDuelScore.Reset();
    TicketsScore.Reset();
}

std::shared_ptr<Puzzle::ICellObjectData> LevelGains::GetCellObjectData(Match3CellObject kind) {
    using namespace Puzzle::Match3;
    if (kind == Match3CellObject::SEEKER) return std::make_shared<ColorlessSeekerCellObjectData>();
    // The number of the kind is used as the colour, so for pieces other than the seeker both enums
    // have to agree.
    return std::make_shared<ChipCellObjectData>(Color(static_cast<int>(kind)));
}

void LevelGains::Collect(const Puzzle::Match3::IMatch3Event& event) {
    using namespace Puzzle::Match3;
    using enum Match3CellObject;
    // Built on the first call and then kept, so that no new descriptions are made for each
    // message.
    static const auto kinds = [] {
        std::vector<std::pair<Match3CellObject, std::shared_ptr<Puzzle::ICellObjectData>>> list;
        for (const auto kind : {BLUE_BOOK, GREEN_LEAF, RED_HEART, VIOLET, YELLOW_LAMP, SEEKER})
            list.emplace_back(kind, GetCellObjectData(kind));
        return list;
    }();
    if (const auto* destruction = dynamic_cast<const CellObjectDestroyedEvent*>(&event)) {
        for (auto& [kind, data] : kinds)
            if (destruction->IsEqualsData(*data)) AddCurrentGameCellInfo(kind, 1);
    } else if (dynamic_cast<const CellObjectEventAffectedEvent*>(&event)) {
        EventObjects.Add(1);
    } else if (dynamic_cast<const CellObjectVantorre*>(&event)) {
        TicketsScore.Add(1);
    } else if (const auto* duel = dynamic_cast<const CellObjectPvpEvent*>(&event)) {
        PvpDuelScore.Add(duel->CountScore);
    }
}

} // namespace Dodi
