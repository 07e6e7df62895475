#pragma once

#include "meta/quests/QuestTaskData.h"
#include "rooms/room/Room.h"
#include "rooms/save/RoomsState.h"

namespace Dodi {

class QuestGraph;

/// Quest of a room, with the price and rewards for this player's test group.
struct Quest {
    const QuestTaskData* data;
    int Price, SoftCurrencyReward, HardCurrencyReward; // in stars, stars, and coins

    const std::string& Id() const { return data->ID; }
};

/// Quests of a room, and which of them the player has done.
class RoomQuests {
public:
    /// All arguments must outlive this object.
    RoomQuests(RoomsState& state, RoomType room, const QuestGraph& graph, const QuestTaskDataConfig& catalogue);

    RoomType Room() const { return room; }
    const std::vector<Quest>& All() const { return quests; }
    /// Returns null if the room has no such quest.
    const Quest* Find(std::string_view id) const;

    /// Returns the quests that are open or started.
    std::vector<const Quest*> Current() const;
    std::vector<const Quest*> Completed() const;
    /// Returns true if all quests are completed. Quests that only older versions of the game had don't count.
    bool IsRoomComplete() const;

    QuestStatus StatusOf(const Quest& quest) const;
    void SetStatus(const Quest& quest, QuestStatus status);

    /// Returns the objects that completed quests have brought: slot id -> object id. If several quests fill a slot, the
    /// last one in the save counts.
    Room::OpenedSlots GetOpenedSlots() const;

private:
    RoomsState& state;
    const RoomType room;
    const QuestGraph& graph;
    std::vector<Quest> quests; // in the order of the graph
};

} // namespace Dodi
